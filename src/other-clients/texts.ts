import ISO6391 from 'iso-639-1'
import { ADDITIONAL_NAMES } from '#/foundations/text/languageNames'
import { normalizeUrl, parseOrWarn } from '#/foundations/text/urls'

/** Comparing addresses, and checking the codes of languages. */

/** Whether both lead to the same page. Stops at the first component that differs. */
export function areUrlsEqual(a: string, b: string): boolean {
  if (a === b) {
    return true
  }
  const parsedB = parseOrWarn(b)
  if (!parsedB) {
    return false
  }
  let doComponentsDiffer = false
  const normalizedA = normalizeUrl(a, {
    shouldHalt: (step, component) => (doComponentsDiffer = step(parsedB) !== component),
  })
  return !doComponentsDiffer && normalizedA === parsedB.href
}

export const getAllLanguageCodes = (): string[] => [
  ...ISO6391.getAllCodes(),
  ...Object.keys(ADDITIONAL_NAMES),
]

export const validateLanguageCode = (code: string): boolean => getAllLanguageCodes().includes(code)
