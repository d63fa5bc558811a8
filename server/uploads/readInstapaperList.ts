import type { DocumentLocation } from '../library/documentTypes'
import { readWebAddress } from '../saving/savedPages'

export interface ImportedPage {
  /** Of a text that only the service had, one of its own, which leads nowhere else. */
  url: string
  title: string
  location: DocumentLocation
  savedAt?: number
  tags: string[]
  /** What was marked in the page. */
  notes: string
}

/** The list that the service exports, and those of others with such columns. */
export function readInstapaperList(text: string): ImportedPage[] {
  const [head = [], ...rows] = parseCsv(text)
  const columns = head.map((title) => title.trim().toLowerCase())
  return rows.flatMap((cells) => {
    const row: Row = Object.fromEntries(columns.map((name, index) => [name, cells[index]]))
    const { folder, status, title = '', selection, note } = row
    const url = readWebAddress(row['url'] ?? '') ?? row['url']?.match(/^instapaper-private:.+/)?.[0]
    const savedAt = readTime(row['timestamp'] || row['time_added'] || row['created'])
    return url
      ? [
          {
            url,
            // Some write the address where they have no title.
            title: !/\s/.test(title) && readWebAddress(title) ? url : title || url,
            location: [folder, status].some(isArchive) ? ('archive' as const) : ('later' as const),
            ...(savedAt > 0 && { savedAt }),
            tags: readTags(row),
            notes: [selection, note].filter(Boolean).join('\n\n'),
          },
        ]
      : []
  })
}

type Row = Partial<Record<string, string>>

const isArchive = (folder = ''): boolean => /^archived?$/i.test(folder)

const LATEST_SECOND = 1e11

/** In seconds, in thousandths of them, or written as a date. */
function readTime(time = ''): number {
  const count = /^[\d.]+$/.test(time) ? Number(time) : Date.parse(time) || 0
  return count < LATEST_SECOND ? count * 1000 : count
}

/** People's own folders become tags, too. The others say only how far they are with a page. */
function readTags({ folder = '', tags = '' }: Row): string[] {
  const names = tags
    .replace(/\\u([\da-f]{4})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    .split(/[,|]/)
  return [isArchive(folder) || /^unread$/i.test(folder) ? '' : folder, ...names]
    .map((name) => name.replace(/["“”[\]\\]/g, '').trim()) // apps refuse these in a tag
    .filter((name) => name !== '')
}

/**
 * Fields in quotes may hold commas, line ends and doubled quotes. In many countries spreadsheets write semicolons or
 * tabs for the commas.
 */
function parseCsv(text: string): string[][] {
  const rows: string[][] = [[]]
  const [, comma = ','] = /^[\uFEFF"\w ]*([;\t])/.exec(text) ?? []
  const field = new RegExp(`(?:"((?:[^"]|"")*)"|([^"${comma}\\r\\n]*))(${comma}|\\r?\\n|$)`, 'g')
  for (const [, quoted, plain, end] of text.replace(/^\uFEFF/, '').matchAll(field)) {
    rows.at(-1)!.push(quoted?.replaceAll('""', '"') ?? plain ?? '')
    if (end === '') {
      break
    }
    if (end !== comma) {
      rows.push([])
    }
  }
  return rows
}
