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

/** The list that the service exports. */
export function readInstapaperList(text: string): ImportedPage[] {
  const [head = [], ...rows] = parseCsv(text)
  const columns = head.map((title) => title.trim().toLowerCase())
  return rows.flatMap((cells) => {
    const row: Partial<Record<Column, string>> = Object.fromEntries(
      columns.map((name, index) => [name, cells[index]]),
    )
    const url = readWebAddress(row.url ?? '') ?? row.url?.match(/^instapaper-private:.+/)?.[0]
    const seconds = Number(row.timestamp)
    return url
      ? [
          {
            url,
            title: row.title || url,
            location: row.folder === 'Archive' ? ('archive' as const) : ('later' as const),
            ...(seconds > 0 && { savedAt: seconds * 1000 }),
            tags: readTags(row),
            notes: row.selection ?? '',
          },
        ]
      : []
  })
}

/** People's own folders become tags, too. The others say only how far they are with a page. */
function readTags({ folder = '', tags = '' }: Partial<Record<Column, string>>): string[] {
  const names = tags
    .replace(/\\u([\da-f]{4})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    .split(/[,|]/)
  return [/^(Unread|Archive)$/.test(folder) ? '' : folder, ...names]
    .map((name) => name.replace(/["“”[\]\\]/g, '').trim()) // apps refuse these in a tag
    .filter((name) => name !== '')
}

/** Fields in quotes may hold commas, line ends and doubled quotes. */
function parseCsv(text: string): string[][] {
  const rows: string[][] = [[]]
  for (const [, quoted, plain, end] of text
    .replace(/^\uFEFF/, '')
    .matchAll(/(?:"((?:[^"]|"")*)"|([^",\r\n]*))(,|\r?\n|$)/g)) {
    rows.at(-1)!.push(quoted?.replaceAll('""', '"') ?? plain ?? '')
    if (end === '') {
      break
    }
    if (end !== ',') {
      rows.push([])
    }
  }
  return rows
}
