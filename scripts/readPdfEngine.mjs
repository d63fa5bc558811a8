import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { PRINTED_GRADIENTS, SHADES_OF_PLACES, TILES } from './pdfShades.mjs'

/**
 * PDF.js passes over `ActualText`, in which a file says what a few signs stand for together. Thai, Hindi or Tamil
 * can't be read without it. Letters that have capitals can, and as they are shown.
 *
 * It also ends a piece of text at each such place, which would take Arabic words apart into letters from the left.
 */
const ACTUAL_TEXT = `
    const marks = [];
    function followMarks({ fn, args }) {
      if (fn === OPS.endMarkedContent) {
        return marks.pop()?.isInWord;
      }
      if (fn !== OPS.beginMarkedContent && fn !== OPS.beginMarkedContentProps) {
        return false;
      }
      const actual = args[1] instanceof Dict && args[1].get("ActualText");
      const text = typeof actual === "string" ? stringToPDFString(actual) : "";
      const isInWord = text === "\\u00ad" || /^\\S*\\p{Lo}\\S*$/u.test(text);
      const isName = text === "-" || (isInWord && !/.[\\u0590-\\u08ff]/.test(text));
      marks.push({ isInWord, named: marks.at(-1)?.named ?? (isName ? { text } : undefined) });
      return isInWord;
    }
    function nameGlyph(glyph) {
      const mark = marks.at(-1)?.named;
      if (!mark) {
        return glyph;
      }
      const { width, vmetric, originalCharCode } = glyph;
      const { text, isWritten } = mark;
      Object.assign(mark, { text: "", isWritten: true });
      // A line of Arabic is drawn from its end, so that a mark comes before its letter.
      const { isZeroWidthDiacritic } = /[\\u0590-\\u08ff]/.test(text) ? glyph.category : getCharUnicodeCategory(text.slice(0, 1));
      const category = { isZeroWidthDiacritic, isInvisibleFormatMark: text === "\\u00ad" };
      return { width, vmetric, originalCharCode, category, unicode: text, isWritten };
    }`

/** A line of Arabic is drawn from its end, so that the mark of a word's last letter comes before the gap is seen. */
const BLANKS = `
    function addBlank(str, blank) {
      const place = str.findLastIndex((piece) => !/^[\\u0591-\\u05c7\\u0610-\\u061a\\u064b-\\u065f\\u0670]+$/.test(piece)) + 1;
      if (place === str.length || str[place - 1] !== " ") {
        str.splice(place, 0, blank);
      }
    }`

/**
 * Over a scan of Hebrew or Arabic the unseen letters follow each other as they are read, mirrored, so that they run to
 * the left. PDF.js would turn their order round, as it must for all others.
 */
const MIRRORED_TEXT = `
    const isMirrored = ([a, , , d]) => a < 0 && d > 0;
    function readMirrored(chunk, text) {
      const [a, b, c, d, x, y] = chunk.transform;
      if (!isMirrored(chunk.transform)) {
        return undefined;
      }
      const share = Math.abs(chunk.totalWidth) / Math.hypot(a, b);
      chunk.transform = [-a, -b, c, d, x + a * share, y + b * share];
      return { str: text, dir: /[\\u0590-\\u08ff]/.test(text) ? "rtl" : "ltr" };
    }`

/** One sign for several letters, such as "لا", has them as they are read, within a line that is still as it was drawn. */
const SIGNS_OF_LETTERS = `
    const turnSign = (chunk, text) =>
      /[\\u0590-\\u08ff]/.test(text) && !isMirrored(chunk.transform) ? [...text].reverse().join("") : text;`

/**
 * PDF.js takes every gap between two letters for a blank, also where a heading has room between its letters. This looks
 * at them together. It runs within the engine, and can use nothing of this file.
 *
 * @param {(string | number)[]} pieces Letters and the file's own blanks; for other gaps, their width in heights of the letters.
 */
function joinLetters(pieces) {
  if (pieces.every((piece) => typeof piece === 'string')) {
    return pieces.join('')
  }
  const isLetter = (piece) => typeof piece === 'string' && /\p{L}/u.test(piece)
  const words = [[]]
  for (const piece of pieces) {
    if (piece === ' ') {
      words.push([])
    } else {
      words.at(-1).push(piece)
    }
  }
  const listGaps = (word) =>
    word.flatMap((piece, index) => {
      const isGap = typeof piece === 'number'
      const isBetweenLetters =
        isLetter(isGap ? word[index - 1] : piece) && isLetter(word[index + 1])
      return isBetweenLetters ? Number(isGap && piece) : []
    })
  // A line of short words has room between some of its letters only.
  const isSpaced = (gaps) =>
    gaps.length > 2 && gaps.filter((gap) => gap === 0).length <= gaps.length / 4
  const gapsOfLine = words.flatMap(listGaps)
  const joinWord = (word) => {
    const gaps = [listGaps(word), gapsOfLine].find(isSpaced) ?? []
    const widest = gaps.length > 0 ? gaps.sort((a, b) => a - b)[(gaps.length - 1) >> 1] + 0.1 : 0
    return word
      .map((piece, index) => {
        const [before, after] = [word[index - 1], word[index + 1]]
        const isRoom = piece < widest && (isLetter(before) || isLetter(after))
        // Where the file has blanks of its own, none is as narrow as the room before a hyphen can be.
        const isBeforeHyphen =
          piece < 0.2 && words.length > 1 && isLetter(before) && /^[-‐]$/.test(after)
        return typeof piece === 'number' ? ' '.slice(Number(isRoom || isBeforeHyphen)) : piece
      })
      .join('')
  }
  return words.map(joinWord).join(' ')
}

/**
 * Some signs have only the number that their font gives them, and PDF.js leaves it at that: those of Symbol and
 * Wingdings from word processors, and LaTeX's letters where it draws them with dots. This runs within the engine, and
 * can use nothing of this file.
 *
 * @param {{ name: string, isType3Font: boolean, differences: string[] }} font
 * @param {number} code In the file.
 * @param {string} text
 * @param {(code: number) => number} readSymbol What stands at this place of Symbol.
 */
function readSign({ name, isType3Font, differences }, code, text, readSymbol) {
  const find = (runs, number) =>
    runs.flatMap(([start, signs]) => [...signs][number - start] ?? [])[0]
  const number = text.length === 1 ? text.charCodeAt(0) : 0
  // Formulas have fonts of their own, in which nearly nobody needs an "o".
  if (isType3Font && number === code && differences[111] === 'a111') {
    const isOldOrder = differences[12] === 'a12'
    const letters = isOldOrder
      ? [
          [11, 'ﬀﬁﬂﬃﬄ'],
          [25, 'ßæœøÆŒØ'],
          [34, '”'],
          [92, '“'],
          [123, '–—'],
        ]
      : [
          [13, '‚‹›“”„«»–—'],
          [27, 'ﬀﬁﬂﬃﬄ'],
          [127, '-ĂĄĆČĎĚĘĞĹĽŁŃŇŊŐŔŘŚŠŞŤŢŰŮŸŹŽŻĲİđ§ăąćčďěęğĺľłńňŋőŕřśšşťţűůÿźžżĳ¡¿£'],
          [215, 'Œ'],
          [247, 'œ'],
          [255, 'ß'],
        ]
    return find(letters, code) ?? text
  }
  let sign = number
  if (number > 0xf020 && number <= 0xf0ff) {
    const marks = [
      [0xf04a, '☺😐☹'],
      [0xf06c, '●'],
      [0xf06e, '■□'],
      [0xf071, '❑❒'],
      [0xf076, '❖'],
      [0xf0a7, '▪◻'],
      [0xf0d8, '➢'],
      [0xf0df, '←→'],
      [0xf0e7, '←→'],
      [0xf0fb, '✗✓☒☑'],
    ]
    // OpenSymbol takes the place of both fonts. Of Wingdings, lists and arrows need the later half.
    const hasMarks =
      /Wingdings(?!\W?\d)/.test(name) || (/OpenSymbol/.test(name) && number >= 0xf0a7)
    const mark = (hasMarks && find(marks, number)) || (/dings/.test(name) && '•')
    if (mark) {
      return mark
    }
    sign = (/\b(Open)?Symbol/.test(name) && readSymbol(number - 0xf000)) || number
  }
  const others = [
    [0xf020, ' '],
    [0xf6d9, '©®™'],
    // Figures and capitals as high as small letters.
    [0xf730, '0123456789'],
    [0xf761, 'abcdefghijklmnopqrstuvwxyz'],
    // Pieces of large brackets, among others.
    [0xf8e5, '‾⏐⎯®©™⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪⎮⎞⎟⎠⎤⎥⎦⎫⎬⎭'],
  ]
  return find(others, sign) ?? (sign === number ? text : String.fromCharCode(sign))
}

/** Pieces of the engine, and what takes their place. */
const CHANGES = [
  [
    'let textState, currentTextState;',
    `$&${ACTUAL_TEXT}${BLANKS}${MIRRORED_TEXT}${SIGNS_OF_LETTERS}`,
  ],
  [
    'currentTextState ||= textState.clone();',
    `$& if (followMarks(operation)) continue;
        if (operation.fn === OPS.setTextRenderingMode) textState.textRenderingMode = operation.args[0];`,
  ],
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
    `const isDrawn = twoLastChars[(twoLastCharsPos + 1) % 2] === " ";
          resetLastChars();
          addBlank(textContentItem.str, isDrawn ? " " : Math.abs(width / textState.fontSize));`,
  ],
  ['textChunk.str.push(glyphUnicode)', 'textChunk.str.push(turnSign(textChunk, glyphUnicode))'],
  // Within a line a soft hyphen tells nothing, nor behind one that is drawn.
  [
    'textChunk.str.join("")',
    `(${joinLetters})(textChunk.str).replace(/([-\u2010])\u00ad|\u00ad(?!$)/g, "$1")`,
  ],
  [
    'fonts_Glyph(charcode, fontChar, unicode,',
    `fonts_Glyph(charcode, fontChar, (${readSign})(this, charcode, unicode, (code) => getGlyphsUnicode()[SymbolSetEncoding[code]]),`,
  ],
  // Each place was measured by its own letters, which are slanted, or stretched to the word in a scan that leans.
  ['(matrix[2] * x + matrix[3] * y) / scale', '(matrix[0] * y - matrix[1] * x) / scale'],
  ['(lastPosX, lastPosY, textContentItem.prevTransform)', '(lastPosX, lastPosY, currentTransform)'],
  // The unseen words over a scan may be wider than those in it, but have a blank between them.
  [
    'if (advanceX < textOrientation * textContentItem.negativeSpaceMax)',
    `const isUnseen = textState.textRenderingMode === TextRenderingMode.INVISIBLE;
      if (isUnseen && advanceX <= 0 && Math.abs(advanceY) < 0.5 * textContentItem.height && shouldAddWhitepsace()) {
        resetLastChars();
        flushTextContentItem();
        pushWhitespace({});
        return true;
      }
      $&`,
  ],
  // Signs that nobody sees may have a width, too. A soft hyphen tells that a word goes on in the next line.
  [
    'if (category.isInvisibleFormatMark) {\n          continue;',
    `if (category.isInvisibleFormatMark) {
          const advance = glyph.width * scale + textState.charSpacing;
          if (!font.vertical) textState.translateTextMatrix(advance * textState.textHScale, 0);
          if (glyph.unicode === "\\u00ad") ensureTextContentItem().str.push("\\u00ad");
          continue;`,
  ],
  ['class Pattern {', `${PRINTED_GRADIENTS}${SHADES_OF_PLACES}\n$&`],
  [
    'default:\n          throw new FormatError("Unsupported ShadingType: " + type);',
    `case ShadingType.FUNCTION_BASED:
          return makeGradient(dict, xref, res, pdfFunctionFactory, globalColorSpaceCache, localColorSpaceCache) ??
            makeNet(dict, xref, res, pdfFunctionFactory, globalColorSpaceCache, localColorSpaceCache);
        $&`,
  ],
  // What LaTeX calls an epsilon in a formula.
  ['t.epsilon = 0x03b5;', '$& t.epsilon1 = 0x03f5;'],
  // A sign can stand for a letter with its mark, which has a width.
  [String.raw`^(\\s)|(\\p{Mn})|(\\p{Cf})$`, String.raw`^(\\s)|^(\\p{Mn})+$$|^(\\p{Cf})+$$`],
]

/** The same for the program that draws what the engine has read. */
const CHANGES_OF_DRAWING = [
  ['class TilingPattern {', `${TILES}\n$&`],
  ['this.createPatternCanvas(', 'cutTile(this, owner, pathType).createPatternCanvas('],
]

function readChanged(name, changes) {
  const file = createRequire(import.meta.url).resolve(`pdfjs-dist/legacy/build/${name}`)
  return changes.reduce(
    (program, [piece, change]) => {
      if (program.split(piece).length !== 2) throw new Error(`The PDF engine has changed: ${piece}`)
      return program.replace(piece, change)
    },
    readFileSync(file, 'utf8'),
  )
}

/** The program that takes PDFs apart, for the app and for the server. */
export const readPdfEngine = () => readChanged('pdf.worker.mjs', CHANGES)

/** The one that draws their pages, for the app. */
export const readPdfDrawing = () => readChanged('pdf.mjs', CHANGES_OF_DRAWING)
