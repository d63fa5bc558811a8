import ISO6391 from 'iso-639-1'

/** Names and codes of the languages that documents and voices come in. */

/** Known to the voices only. */
export const ADDITIONAL_NAMES: Record<string, string> = {
  wuu: 'Chinese (Wu, Simplified)',
  yue: 'Chinese (Cantonese, Simplified)',
  nl_be: 'Dutch (Belgium)',
}

export const UNKNOWN_LANGUAGE = 'Unknown'

/** "pt-BR" is Portuguese. */
export function getLanguageName(code: string | null | undefined): string {
  if (!code) {
    return UNKNOWN_LANGUAGE
  }
  const baseCode = code === 'fil' ? 'tl' : code.split('-', 1)[0]!
  return ADDITIONAL_NAMES[code] || ISO6391.getName(baseCode) || UNKNOWN_LANGUAGE
}

/** Empty for a name that is no language's. */
export const getLanguageCode = (name: string): string =>
  Object.keys(ADDITIONAL_NAMES).find((code) => ADDITIONAL_NAMES[code] === name) ??
  ISO6391.getCode(name)

export const getAllLanguageNames = (): string[] =>
  [...ISO6391.getAllNames(), ...Object.values(ADDITIONAL_NAMES)].sort()
