/**
 * What Hebrew and Arabic books set around the letters, and nobody types: vowels, signs of recitation and
 * the line that stretches a word. For a class of a regular expression.
 */
export const VOWEL_MARKS =
  '\\u0591-\\u05bd\\u05bf\\u05c1\\u05c2\\u05c4\\u05c5\\u05c7' +
  '\\u0610-\\u061a\\u0640\\u064b-\\u065f\\u0670\\u06d6-\\u06dc\\u06df-\\u06e4\\u06e7\\u06e8\\u06ea-\\u06ed'
