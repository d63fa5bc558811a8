/*
 * Holds the words for feedback categories and areas, and puts them together for the report sheet.
 * The map of areas also supplies the rows among which a person chooses, so a new entry there shows
 * up as a choice.
 */
import { capitalizeFirstLetter } from '#/foundations/text/text'
import { FeedbackCategory, FeedbackSubCategory } from '#/store/feedbackEnums'

/**
 * Phrases are in lower case since they end a sentence in the placeholder; the title gets its
 * capital later.
 */
export const mapRequestCategoryToPlaceholder = new Map<FeedbackCategory, string>([
  [FeedbackCategory.Account, 'account issue'],
  [FeedbackCategory.Bug, 'bug report'],
  [FeedbackCategory.Feature, 'feature suggestion'],
  [FeedbackCategory.Parsing, 'document failure'],
  [FeedbackCategory.Product, 'product question'],
])

/** The areas that a person can choose from. */
export const mapRequestSubCategoryToLabel = new Map<FeedbackSubCategory, string>([
  [FeedbackSubCategory.Performance, 'Performance'],
  [FeedbackSubCategory.Extension, 'Browser extension'],
  [FeedbackSubCategory.TTS, 'Text-to-speech'],
  [FeedbackSubCategory.PDF, 'PDFs'],
  [FeedbackSubCategory.EPUB, 'EPUBs / Books'],
  [FeedbackSubCategory.RSS, 'RSS / Feed'],
  [FeedbackSubCategory.Email, 'Emails / Newsletters'],
  [FeedbackSubCategory.Video, 'Videos / YouTube'],
  [FeedbackSubCategory.Tagging, 'Tagging'],
  [FeedbackSubCategory.Highlighting, 'Highlighting'],
  [FeedbackSubCategory.Whisperkind, 'Whisperkind'],
  [FeedbackSubCategory.Twitter, 'Twitter Threads / Lists'],
  [FeedbackSubCategory.Other, 'Other'],
  [FeedbackSubCategory.Urgent, 'Urgent'],
])

/**
 * A bug report about PDFs gets the placeholder "Describe your pdfs bug report".
 */
export function getReportWords(
  category?: FeedbackCategory | null,
  subCategory?: FeedbackSubCategory | null,
): { title: string; placeholder: string } {
  // No category, or one without a phrase, falls back to "issue", and the placeholder reads
  // "Describe your issue".
  const phrase = (category && mapRequestCategoryToPlaceholder.get(category)) || 'issue'
  // Undefined without an area; the filter below then drops it, so no double space is left.
  const area = subCategory && mapRequestSubCategoryToLabel.get(subCategory)?.toLowerCase()
  return {
    title: capitalizeFirstLetter(phrase),
    placeholder: ['Describe your', area, phrase].filter(Boolean).join(' '),
  }
}
