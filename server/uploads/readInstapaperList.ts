import type { DocumentLocation } from '../library/documentTypes'
import { savableAddress } from '../saving/savedPages'

export interface ImportedPage {
  url: string
  title: string
  location: DocumentLocation
  savedAt?: number
}

/** The list that the service exports: "URL,Title,Selection,Folder,Timestamp". */
export function readInstapaperList(text: string): ImportedPage[] {
  const [head = [], ...rows] = parseCsv(text)
  const column = (name: string) => head.findIndex((title) => title.trim().toLowerCase() === name)
  const [url, title, folder, time] = ['url', 'title', 'folder', 'timestamp'].map(column)
  return rows.flatMap((row) => {
    const address = savableAddress(row[url!] ?? '')
    const seconds = Number(row[time!])
    return address
      ? [
          {
            url: address,
            title: row[title!] || address,
            location: row[folder!] === 'Archive' ? ('archive' as const) : ('later' as const),
            ...(seconds > 0 && { savedAt: seconds * 1000 }),
          },
        ]
      : []
  })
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
