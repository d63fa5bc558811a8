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

type Column = 'url' | 'title' | 'selection' | 'folder' | 'timestamp' | 'tags'

const LATEST_SECOND = 1e11

/** What other lists call the same. */
const OTHER_NAMES: Record<string, Column> = {
  created: 'timestamp',
  note: 'selection',
  status: 'folder',
  time_added: 'timestamp',
}

/** The list that the service exports, and those of others with such columns. */
export function readInstapaperList(text: string): ImportedPage[] {
  const [head = [], ...rows] = parseCsv(text)
  const columns = head.map((title) => title.trim().toLowerCase())
  return rows.flatMap((cells) => {
    const row: Partial<Record<Column, string>> = Object.fromEntries(
      columns.map((name, index) => [OTHER_NAMES[name] ?? name, cells[index]]),
    )
    const url = readWebAddress(row.url ?? '') ?? row.url?.match(/^instapaper-private:.+/)?.[0]
    const savedAt = readTime(row.timestamp)
    return url
      ? [
          {
            url,
            // Some write the address where they have no title.
            title: readWebAddress(row.title ?? '') ? url : row.title || url,
            location: isArchive(row.folder) ? ('archive' as const) : ('later' as const),
            ...(savedAt > 0 && { savedAt }),
            tags: readTags(row),
            notes: row.selection ?? '',
          },
        ]
      : []
  })
}

const isArchive = (folder = ''): boolean => /^archived?$/i.test(folder)

/** In seconds, in thousandths of them, or written as a date. */
function readTime(time = ''): number {
  const count = /^[\d.]+$/.test(time) ? Number(time) : Date.parse(time) || 0
  return count < LATEST_SECOND ? count * 1000 : count
}

/** People's own folders become tags, too. The others say only how far they are with a page. */
function readTags({ folder = '', tags = '' }: Partial<Record<Column, string>>): string[] {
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
