/** Programs that set formulas, too, draw an accent and then its letter below it: "M¨obius", "C´adiz". */
const COMBINING: Record<string, string> = {
  '`': '\u0300',
  '´': '\u0301',
  ˆ: '\u0302',
  '˜': '\u0303',
  '¯': '\u0304',
  '˘': '\u0306',
  '˙': '\u0307',
  '¨': '\u0308',
  '˚': '\u030a',
  '˝': '\u030b',
  ˇ: '\u030c',
  '¸': '\u0327',
  '˛': '\u0328',
}
const ACCENTS = Object.keys(COMBINING).join('')
const DRAWN = new RegExp(`([${ACCENTS}])(\\p{L})`, 'gu')
/** Somebody may have typed them so, as in "d´accord" and "it´s". */
const APOSTROPHE = /(?<![`´\p{L}])\p{L}[`´]|[`´](ll|re|s|t|ve)(?![`´\p{L}])/iu
const HAS_OTHERS = new RegExp(`[’${ACCENTS.replace(/[`´]/g, '')}]`)
const DOTLESS: Record<string, string> = { ı: 'i', ȷ: 'j' }

/** `page`: the text around it. */
export function joinAccents(text: string, page: string): string {
  const areAccents = HAS_OTHERS.test(page) || !APOSTROPHE.test(page)
  return text.replace(DRAWN, (drawn, accent: string, letter: string) => {
    const joined = ((DOTLESS[letter] ?? letter) + COMBINING[accent]).normalize()
    return joined.length === 1 && (areAccents || !'`´'.includes(accent)) ? joined : drawn
  })
}

/** As such a program draws it. */
export const partAccents = (text: string): string =>
  text.normalize('NFD').replace(/(\p{L})(\p{M})/gu, (whole, letter: string, mark: string) => {
    const accent = Object.keys(COMBINING).find((it) => COMBINING[it] === mark)
    const dotless = Object.keys(DOTLESS).find((it) => DOTLESS[it] === letter)
    return accent ? accent + (dotless ?? letter) : whole.normalize()
  })
