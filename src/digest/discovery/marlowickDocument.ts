/** One pick of the curated reading list, as its service sends it. */
export interface MarlowickDocument {
  target_url: string
  title: string
  author?: string
  publication?: string
  publication_icon?: string
  cover_image?: string
  /** "H:mm:ss" */
  reading_time?: string
  /** The summary, as HTML that nobody has cleaned. */
  content?: string
  category: string
}

export const marlowickCategoriesToDisplayNames: Partial<Record<string, string>> = {
  MOST_HIGHLIGHTED: 'article',
  TWEET_OF_THE_WEEK: 'tweet',
  PDF_OF_THE_WEEK: 'PDF',
  BOOK_OF_THE_WEEK: 'EPUB',
  VIDEO_OF_THE_WEEK: 'video',
}

/** "1:05:00" is "1 hour and 5 mins". Seconds count only where there is nothing else. */
export function getFormattedDurationFromTime(text: string): string {
  const [, hours, minutes, seconds] = /^(\d{1,2}):([0-5]?\d):([0-5]?\d)$/.exec(text) ?? []
  const count = (digits: string | undefined, unit: string) => {
    const amount = Number(digits ?? 0)
    return amount === 0 ? '' : `${amount} ${unit}${amount === 1 ? '' : 's'}`
  }
  return (
    [count(hours, 'hour'), count(minutes, 'min')].filter(Boolean).join(' and ') ||
    count(seconds, 'sec')
  )
}
