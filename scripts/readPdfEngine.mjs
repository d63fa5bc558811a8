import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

/**
 * PDF.js passes over `ActualText`, in which a file says what a few signs stand for together. Thai, Hindi or Tamil
 * can't be read without it. Letters that have capitals can, and as they are shown.
 */
const ACTUAL_TEXT = `
    const marks = [];
    function followMarks({ fn, args }) {
      if (fn === OPS.endMarkedContent) {
        marks.pop();
      } else if (fn === OPS.beginMarkedContent || fn === OPS.beginMarkedContentProps) {
        const named = args[1] instanceof Dict && args[1].get("ActualText");
        const text = typeof named === "string" ? stringToPDFString(named) : "";
        const isPartOfWord = text === "-" || (/^\\S*\\p{Lo}\\S*$/u.test(text) && !/.[\\u0590-\\u08ff]/.test(text));
        marks.push(marks.at(-1) ?? (isPartOfWord ? { text } : undefined));
      }
    }
    function nameGlyph(glyph) {
      const mark = marks.at(-1);
      if (!mark) {
        return glyph;
      }
      const { width, vmetric, originalCharCode } = glyph;
      const { text, isWritten } = mark;
      Object.assign(mark, { text: "", isWritten: true });
      // A line of Arabic is drawn from its end, so that a mark comes before its letter.
      const { isZeroWidthDiacritic } = /[\\u0590-\\u08ff]/.test(text) ? glyph.category : getCharUnicodeCategory(text.slice(0, 1));
      return { width, vmetric, originalCharCode, category: { isZeroWidthDiacritic }, unicode: text, isWritten };
    }`

/**
 * Over a scan of Hebrew or Arabic the unseen letters follow each other as they are read, mirrored, so that they run to
 * the left. PDF.js would turn their order round, as it must for all others.
 */
const MIRRORED_TEXT = `
    function readMirrored(chunk, text) {
      const [a, b, c, d, x, y] = chunk.transform;
      if (a >= 0 || d <= 0) {
        return undefined;
      }
      const share = Math.abs(chunk.totalWidth) / Math.hypot(a, b);
      chunk.transform = [-a, -b, c, d, x + a * share, y + b * share];
      return { str: text, dir: /[\\u0590-\\u08ff]/.test(text) ? "rtl" : "ltr" };
    }`

/** PDF.js takes the room between the letters of a spaced heading for blanks, though none were drawn there. */
const SPACED_WORDS = `
    function makeBlank(width) {
      const isDrawn = twoLastChars[(twoLastCharsPos + 1) % 2] === " ";
      return isDrawn ? " " : Object.assign(new String(" "), { width });
    }
    function closeUp(signs) {
      const gaps = signs.flatMap(({ width }) => width ?? []).sort((a, b) => a - b);
      const letters = signs.filter((sign) => /\\S/.test(sign));
      if (gaps.length < 2 || gaps.length < (letters.length - 1) * 0.7 || !/^\\p{L}[\\p{L}\\p{N}\\p{P}]*$/u.test(letters.join(""))) {
        return signs;
      }
      const widest = gaps[gaps.length >> 1] * 1.5;
      return signs.filter(({ width }) => !(width < widest));
    }`

/** Pieces of the engine, and what takes their place. */
const CHANGES = [
  ['let textState, currentTextState;', `$&${ACTUAL_TEXT}${MIRRORED_TEXT}${SPACED_WORDS}`],
  ['currentTextState ||= textState.clone();', '$& followMarks(operation);'],
  [
    'font.charsToGlyphs(chars);\n      const scale',
    'font.charsToGlyphs(chars).map(nameGlyph);\n      const scale',
  ],
  [
    'if (!category.isZeroWidthDiacritic &&',
    'if (!glyph.isWritten && !category.isZeroWidthDiacritic &&',
  ],
  [
    '= bidi(text, -1, textChunk.vertical)',
    '= readMirrored(textChunk, text) ?? bidi(text, -1, textChunk.vertical)',
  ],
  [
    'resetLastChars();\n          textContentItem.str.push(" ");',
    'textContentItem.str.push(makeBlank(width)); resetLastChars();',
  ],
  ['textChunk.str.join("")', 'closeUp(textChunk.str).join("")'],
  // A sign can stand for a letter with its mark, which has a width.
  [String.raw`^(\\s)|(\\p{Mn})|(\\p{Cf})$`, String.raw`^(\\s)|^(\\p{Mn})+$$|^(\\p{Cf})+$$`],
]

/** The program that takes PDFs apart, for the app and for the server. */
export function readPdfEngine() {
  const file = createRequire(import.meta.url).resolve('pdfjs-dist/legacy/build/pdf.worker.mjs')
  return CHANGES.reduce(
    (program, [piece, change]) => {
      if (program.split(piece).length !== 2) throw new Error(`The PDF engine has changed: ${piece}`)
      return program.replace(piece, change)
    },
    readFileSync(file, 'utf8'),
  )
}
