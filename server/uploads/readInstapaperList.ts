import { parseFragment } from '../content/contentDom'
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

export interface ImportedList {
  pages: ImportedPage[]
  /** What the list holds beside them, in words for people. */
  leftOut: string[]
}

/** Columns, by their keys: `toKey` says which names are the same. */
const ADDRESSES = ['url', 'link', 'urladdress', 'website']
const TITLES = ['title', 'name']
const PLACES = ['folder', 'status']
/** The last two may tell of something else, and count only where there is no other. */
const TIMES = [
  'timestamp',
  'timeadded',
  'created',
  'createdat',
  'dateadded',
  'addedat',
  'saveddate',
  'savedat',
  'creationdate',
  'date',
  'lastinteractiondate',
]
const TAGS = ['tags', 'manualtags', 'documenttags']
/** As some write where there are none. */
const NO_TAGS = new Set(['', 'no_tag', 'Unsorted'])
/** People's own, and what they have marked. */
const WORDS = [
  'selection',
  'highlights',
  'annotations',
  'highlight',
  'highlighttext',
  'quote',
  'note',
  'notes',
  'comment',
  'comments',
  'description',
]
const READ = new Set([...TITLES, ...ADDRESSES, ...PLACES, ...TIMES, ...TAGS, ...WORDS])
/** Of these, the first that a line has counts. What else such a column says may mean anything. */
const SIGNS: { column: string; cell: string; isDone: boolean }[] = [
  // Somebody wants to read it again.
  { column: 'inqueue', cell: 'true', isDone: false },
  { column: 'read', cell: 'true', isDone: true },
  { column: 'read', cell: 'false', isDone: false },
  { column: 'state', cell: 'read', isDone: true },
  { column: 'state', cell: 'unread', isDone: false },
  { column: 'inqueue', cell: 'false', isDone: true },
  { column: 'location', cell: 'archive', isDone: true },
  { column: 'location', cell: 'new', isDone: false },
  { column: 'location', cell: 'later', isDone: false },
  { column: 'location', cell: 'shortlist', isDone: false },
  { column: 'location', cell: 'feed', isDone: false },
]

/** The list that the service exports, and those of others with such columns. */
export function readInstapaperList(text: string): ImportedList {
  const [head = [], ...lines] = parseCsv(text)
  const columns = head.map((title) => title.trim())
  const rows = lines
    .filter((cells) => cells.some((cell) => cell.trim()))
    .map((cells): Row => new Map(columns.map((name, index) => [toKey(name), cells[index]])))
  const isDayFirst = rows.some((row) => /^(1[3-9]|[23]\d)\/\d/.test(readCells(row, TIMES)[0] ?? ''))
  const pages = rows.flatMap((row) => readPage(row, isDayFirst) ?? [])
  const unread = columns.filter((name) => {
    const key = toKey(name)
    const signs = SIGNS.filter(({ column }) => column === key)
    return (
      !READ.has(key) &&
      rows.some((row) => row.get(key)?.trim() && !signs.some((sign) => hasSign(row, sign)))
    )
  })
  const withoutLink = rows.length - pages.length
  return {
    pages,
    leftOut: [
      ...(withoutLink > 0 ? [`Lines without the link of a page: ${withoutLink}`] : []),
      ...(unread.length > 0 ? [`Columns: ${unread.join(', ')}`] : []),
    ],
  }
}

type Row = Map<string, string | undefined>

/** "Date Added", "date_added" and "dateAdded" are one. */
const toKey = (column: string): string => column.toLowerCase().replace(/[\s_-]+/g, '')

const readCells = (row: Row, names: string[]): string[] =>
  names.map((name) => row.get(name)?.trim() ?? '').filter((cell) => cell !== '')

const hasSign = (row: Row, { column, cell }: (typeof SIGNS)[number]): boolean =>
  row.get(column)?.trim().toLowerCase() === cell

/** Without its beginning, as people type it. */
const BARE_ADDRESS = /^([\p{L}\p{M}\w-]+\.)+\p{L}[\p{L}\p{M}\d-]+(:\d+)?([/?#]\S*)?$/u

function readPage(row: Row, isDayFirst: boolean): ImportedPage | undefined {
  const [address = ''] = readCells(row, ADDRESSES)
  const url =
    readWebAddress(BARE_ADDRESS.test(address) ? `https://${address}` : address) ??
    address.match(/^instapaper-private:.+/)?.[0]
  if (!url) {
    return undefined
  }
  const title = readSigns(readCells(row, TITLES)[0] ?? '')
  const [time = ''] = readCells(row, TIMES)
  const isDone = SIGNS.find((sign) => hasSign(row, sign))?.isDone
  const savedAt = readTime(isDayFirst ? time.replace(/^(\d+)\/(\d+)/, '$2/$1') : time)
  return {
    url,
    // Some write the address where they have no title.
    title: title === address || (!/\s/.test(title) && readWebAddress(title)) ? url : title || url,
    location: isDone || readCells(row, PLACES).some(isArchive) ? 'archive' : 'later',
    ...(savedAt && { savedAt }),
    tags: readTags(row),
    notes: readCells(row, WORDS).map(toPlainText).join('\n\n'),
  }
}

const isArchive = (folder: string): boolean => /^archived?$/i.test(folder)

/** Some write "&amp;" for "&". Of "R&notes;", HTML would take the beginning for a sign. */
const readSigns = (words: string): string =>
  words.replace(/&(#\d+|#x[\da-f]+|[a-z]\w+);/gi, (written) => {
    const sign = parseFragment(written).textContent!
    return sign.length < 3 ? sign : written
  })

/** Some keep notes as they show them. */
const toPlainText = (words: string): string =>
  /^<(p|div|h\d|[ou]l)\b.*>$/s.test(words)
    ? parseFragment(words.replace(/<\/(p|div|h\d|li)>|<br\b/g, '\n$&')).textContent!.trim()
    : words

const DAY_MS = 86_400_000
const EARLIEST = Date.UTC(1990, 0)

/**
 * Written as a date, or counted in seconds or parts of them, or in the days of a spreadsheet: only one of these is a
 * time at which a page can have been saved. With dots, the day comes first.
 */
function readTime(time: string): number | undefined {
  const date = time
    .replace(/^(\d\d?)\. ?(\d\d?)\. ?(?=\d)/, '$2/$1/')
    .replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3')
  const count = Number(date)
  const readings = /^\d+(\.\d+)?$/.test(date)
    ? [count * 1000, count, count / 1e3, count / 1e6, (count - 25_569) * DAY_MS]
    : [Date.parse(date)]
  return readings.map(Math.round).find((it) => it >= EARLIEST && it < Date.now() + DAY_MS)
}

/** People's own folders become tags, too. The others say only how far they are with a page. */
function readTags(row: Row): string[] {
  const folders = readCells(row, ['folder']).filter((it) => !isArchive(it) && !/^unread$/i.test(it))
  const names = readSigns(readCells(row, TAGS).join())
    .replace(/\\u([\da-f]{4})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    .split(/[,;|]/)
  return [...folders.map(readSigns), ...names]
    .map((name) => name.replace(/["“”[\]\\]/g, '').trim()) // apps refuse these in a tag
    .map((name) => name.replace(/^'(.+)'$/, '$1'))
    .filter((name) => !NO_TAGS.has(name))
}

/**
 * Fields in quotes may hold commas, line ends and doubled quotes. In many countries spreadsheets write semicolons or
 * tabs for the commas.
 */
function parseCsv(list: string): string[][] {
  // Old Macs ended lines with what now only strays into titles. A note may have lines of its own.
  const hasNewLines = list
    .replace(/"[^"]*"/g, '')
    .trim()
    .includes('\n')
  const text = list.replace(/\r(?!\n)/g, hasNewLines ? ' ' : '\n')
  const rows: string[][] = [[]]
  const [, comma = ','] = /^[^,;\t\r\n]*([;\t])/.exec(text) ?? []
  const field = new RegExp(
    `(?: *"((?:[^"]|"")*)" *|((?! *")[^${comma}\\r\\n]*))(${comma}|\\r?\\n|$)`,
    'g',
  )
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
