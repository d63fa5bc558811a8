/**
 * Holds the labels for sorting feedback, by category and by a finer sub-category. Each constant
 * object shares its name with a type made from its values, so a new entry widens that type too.
 */
export const FeedbackCategory = {
  Product: 'PRODUCT',
  Account: 'ACCOUNT',
  Parsing: 'PARSING',
  Bug: 'BUG',
  Feature: 'FEATURE',
} as const
export type FeedbackCategory = (typeof FeedbackCategory)[keyof typeof FeedbackCategory]

export const FeedbackSubCategory = {
  Performance: 'PERFORMANCE',
  Parsing: 'PARSING',
  Extension: 'EXTENSION',
  TTS: 'TTS',
  PDF: 'PDF',
  EPUB: 'EPUB',
  RSS: 'RSS',
  Email: 'EMAIL',
  Video: 'VIDEO',
  Tagging: 'TAGGING',
  Highlighting: 'HIGHLIGHTING',
  Whisperkind: 'WHISPERKIND',
  Twitter: 'TWITTER',
  Other: 'OTHER',
  Urgent: 'URGENT',
} as const
export type FeedbackSubCategory = (typeof FeedbackSubCategory)[keyof typeof FeedbackSubCategory]
