/**
 * The app's fonts come in one file for each group of scripts. The file of a subset has the name of the
 * font's Latin file behind `prefix`; a browser loads it only for a text with letters of `unicodeRange`.
 */
export const FONT_SUBSETS = [
  {
    prefix: 'latin-ext-',
    unicodeRange:
      'U+0100-02BA, U+02BD-02C5, U+02C7-02CC, U+02CE-02D7, U+02DD-02FF, U+1D00-1DBF, U+1E00-1E9F, U+1EF2-1EFF, U+20A0-20AB, U+20AD-20C4, U+2C60-2C7F, U+A720-A7FF',
  },
  { prefix: 'cyrillic-', unicodeRange: 'U+0301, U+0400-045F, U+0490-0491, U+04B0-04B1, U+2116' },
  { prefix: 'greek-', unicodeRange: 'U+0370-03FF' },
  {
    prefix: 'vietnamese-',
    unicodeRange:
      'U+0102-0103, U+0110-0111, U+0128-0129, U+0168-0169, U+01A0-01A1, U+01AF-01B0, U+0300-0301, U+0303-0304, U+0308-0309, U+0323, U+0329, U+1EA0-1EF9, U+20AB',
  },
] as const
