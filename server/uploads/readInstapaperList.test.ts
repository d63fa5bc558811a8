/*
 * Gives `readInstapaperList` short lists as text and compares the pages and the remarks on what
 * was left out. The first tests vary how a list is written: column names, separators, line ends,
 * quotes and HTML signs. The later ones take one kind of cell at a time, such as dates, links or
 * places, and pin down which values are understood and what becomes of the others.
 */
import { expect, test } from 'vitest'
import { readInstapaperList } from './readInstapaperList'

// All these times are the same moment, 1300000000 seconds. Where a row has both `date` and
// `created`, the latter counts, as it stands earlier in `TIMES`.
test.each([
  'title,url,time_added,tags,status\nhttp://a.example,http://a.example,1300000000,sea|salt,archive',
  'url,folder,status,created,timestamp,tags,selection,note\nhttp://a.example,,archive,2011-03-13T07:06:40Z,,"sea,salt",,',
  'URL;Title;Folder;Timestamp;Tags\r\nhttp://a.example;;Archive;2011-03-13T07:06:40Z;"sea,salt"',
  'Link,Read,In Queue,Last Interaction Date,Tags\nhttp://a.example,True,False,2011-03-13T07:06:40Z,"sea,salt"',
  'url,state,date,created,tags\nhttp://a.example,read,2020-01-01,2011-03-13T07:06:40Z,"sea,salt"',
  `Document tags,URL,Saved date,Location\n"['sea', 'salt']",http://a.example,2011-03-13 07:06:40+00:00,archive`,
  'URL,Folder,Timestamp,Tags\rhttp://a.example,Archive,1300000000,"sea,salt"\r',
  'Título;URL;Folder;Timestamp;Tags\n;http://a.example;Archive;1300000000;"sea,salt"',
  'Name,Website,LOCATION,saved_at,Manual_Tags\n ,http://a.example,archive,1300000000,"sea,salt"',
  'title,link,in_queue,addedAt,tags\n,http://a.example,false,2011-03-13T07:06:40Z,"sea,salt"',
])('lists of other programs and of spreadsheets keep their days and places', (list) => {
  expect(readInstapaperList(list).pages).toEqual([
    {
      url: 'http://a.example/',
      title: 'http://a.example/',
      location: 'archive',
      savedAt: 1_300_000_000_000,
      tags: ['sea', 'salt'],
      notes: '',
    },
  ])
})

// Signs are read once, so "&amp;nbsp;" stops at "&nbsp;". "&D;" has too few letters for a sign,
// and "&notes;" would come out as more than two characters, so both stay as written.
test.each([
  ['Don&#039;t &amp; Do &ndash; &quot;soon&quot;', 'Don\'t & Do – "soon"'],
  ['AT&T, R&D; Q&A &amp &copy=1 &notes;', 'AT&T, R&D; Q&A &amp &copy=1 &notes;'],
  ['How &amp;nbsp; works', 'How &nbsp; works'],
])('the title %s of a list is %s', (written, title) => {
  const cell = `"${written.replaceAll('"', '""')}"`
  // The tags must have their signs read before they are split at semicolons, or "R&amp;D" would
  // fall apart into "R&amp" and "D".
  const list = `URL,Title,Folder,Tags\nhttps://a.example/,${cell},Q&amp;A,R&amp;D;AT&T`
  expect(readInstapaperList(list).pages).toMatchObject([{ title, tags: ['Q&A', 'R&D', 'AT&T'] }])
})

// Without the note in quotes and the line end at the very end, no "\n" is left, so each lone "\r"
// counts as the end of a line.
test('a list for old Macs has all its lines where a note has lines of its own', () => {
  const { pages } = readInstapaperList(
    'url,title,note\rhttps://a.example/,One,"Ask Ben\nand buy flour"\rhttps://b.example/,Two,\r\n',
  )
  expect(pages.map(({ title }) => title)).toEqual(['One', 'Two'])
})

test('fields in quotes hold commas, quotes and line ends', () => {
  const list = readInstapaperList(
    '\uFEFFURL,Title,Selection,Folder,Timestamp\r\nhttps://a.example/, "One, ""two""\nthree",,Unread,1300000000\r\nhttps://b.example/,Five 5" records,,Unread,1300000000\r\nnot a page,x,,,\r\n',
  )
  // The empty line after the last line end isn't counted; "not a page" is, since it has text in
  // its cells.
  expect(list.leftOut).toEqual(['Lines without the link of a page: 1'])
  const place = { location: 'later', savedAt: 1_300_000_000_000, tags: [], notes: '' }
  expect(list.pages).toEqual([
    { url: 'https://a.example/', title: 'One, "two"\nthree', ...place },
    { url: 'https://b.example/', title: 'Five 5" records', ...place },
  ])
})

// Notes follow the order of `WORDS`, not that of the columns, so highlights come before "Mine". An
// empty column such as `cover` isn't named as left out. In the list with "04/03/2017" the day
// comes first only because another line has "24/03/2017", and that line counts for this although
// it has no link.
test.each([
  [
    `id,title,note,excerpt,url,folder,tags,created,cover,highlights,favorite
1,A,Mine,About,https://a.example/,Boats,"x, y",2017-03-04T10:00:00.000Z,,"Highlight:One.
Note:why

Highlight:Two.",true`,
    'Highlight:One.\nNote:why\n\nHighlight:Two.\n\nMine',
    ['Columns: id, excerpt, favorite'],
  ],
  [
    `title,url,tags,description,comment,annotations,created_at
A,https://a.example/,"Boats,x,y",Mine,Hers,Highlight: One.,2017-03-04 10:00:00 UTC`,
    'Highlight: One.\n\nHers\n\nMine',
    [],
  ],
  [
    `"Title","Url","Notes","Manual Tags","Date Added"
"A","https://a.example/","<p>Mine &amp; hers</p><p>Two</p>","Boats; x; y","2017-03-04T10:00Z"`,
    'Mine & hers\nTwo',
    [],
  ],
  [
    `Title;URL;Tags;"Creation date"
A;https://a.example/;"Boats, x, y";"04/03/2017 10:00:00Z"
B;;;"24/03/2017 10:00:00Z"`,
    '',
    ['Lines without the link of a page: 1'],
  ],
  [
    `Title;Link;Note;Highlight;State;Folder;Tags;Date
A;https://a.example/;Mine;One.;California;Unsorted;"Boats, x, y, no_tag";04.03.2017 10:00:00Z`,
    'One.\n\nMine',
    ['Columns: State'],
  ],
])('what other programs list is taken, or named as left out', (list, notes, leftOut) => {
  // Months count from zero, so this is 4 March. With day and month the wrong way round it would be
  // 3 April.
  const savedAt = Date.UTC(2017, 2, 4, 10)
  const page = { url: 'https://a.example/', title: 'A', location: 'later', savedAt, notes }
  expect(readInstapaperList(list)).toEqual({
    pages: [{ ...page, tags: ['Boats', 'x', 'y'] }],
    leftOut,
  })
})

test.each(['01.03.2021 10:00', '1. 3. 2021', '2021.03.01'])(
  'a date with dots has its day first, or its year: %s',
  (date) => {
    const list = readInstapaperList(`URL,Date Added\nhttps://a.example/,${date}`)
    // These dates name no time zone and are read in the local one, so the day is compared in local
    // time, too.
    expect(new Date(list.pages[0]!.savedAt!).toDateString()).toBe('Mon Mar 01 2021')
  },
)

// A number is tried as seconds, then as smaller units, then as days of a spreadsheet, and the
// first result from 1990 up to a day from now counts. 44256 is too early as seconds, but (44256 -
// 25569) days after 1970 is 1 March 2021. 2021 fits none of them.
test.each([
  ['1614556800', '2021-03-01'],
  ['1614556800000', '2021-03-01'],
  ['1614556800000000', '2021-03-01'],
  ['1614556800000000000', '2021-03-01'],
  ['44256', '2021-03-01'],
  ['44256.5', '2021-03-01'],
  ['20210301', '2021-03-01'],
  ['0', undefined],
  ['2021', undefined],
  ['20210301100000', undefined],
  ['0001-01-01T00:00:00Z', undefined],
  ['2199-01-01', undefined],
])('the time %s of a page is read as %s', (time, day) => {
  const [page] = readInstapaperList(`URL,Created\nhttps://a.example/,${time}`).pages
  // A time that was refused stays `undefined` here instead of failing as an invalid date.
  expect(page!.savedAt && new Date(page!.savedAt).toISOString().slice(0, 10)).toBe(day)
})

// An address without its beginning needs a dot and, after the last one, a part that starts with a
// letter: "3.14" and "localhost/a" fail that, and a space or an "@" in the name rules it out as
// well.
test.each([
  ['www.example.com/a', 'https://www.example.com/a'],
  ['bücher.example', 'https://xn--bcher-kva.example/'],
  ['example.com:8080/a?b#c', 'https://example.com:8080/a?b#c'],
  ['mailto:a@example.com', undefined],
  ['a@example.com', undefined],
  ['localhost/a', undefined],
  ['1984', undefined],
  ['3.14', undefined],
  ['example.com and more', undefined],
])('the link %s of a list leads to %s', (link, url) => {
  // The link is its own title here, and such a title gives way to the full address.
  const { pages } = readInstapaperList(`URL,Title\n${link},${link}`)
  expect(pages.map((page) => [page.url, page.title])).toEqual(url ? [[url, url]] : [])
})

// "feed" is a known place that says the page isn't done, while "Lisbon" matches no sign: the page
// goes to "later" and the column is named.
test.each([
  ['archive', 'archive', []],
  ['New', 'later', []],
  ['feed', 'later', []],
  ['Lisbon', 'later', ['Columns: Location']],
])('a page whose location is "%s" comes to: %s', (place, location, leftOut) => {
  const list = readInstapaperList(`URL,Location\nhttps://a.example/,${place}`)
  expect(list).toMatchObject({ pages: [{ location }], leftOut })
})

// The first sign that fits decides: a page still in the queue stays in "later" though it was read,
// and "False" for read outweighs "False" for the queue. Only with no word on reading does leaving
// the queue mean the archive.
test.each([
  ['True', 'True', 'later', []],
  ['False', 'False', 'later', []],
  ['', 'False', 'archive', []],
  ['12', '', 'later', ['Columns: Read']],
])(
  'a page that is read (%s) and in the queue (%s) comes to: %s',
  (read, queue, location, leftOut) => {
    const list = readInstapaperList(`URL,Read,In Queue\nhttps://a.example/,${read},${queue}`)
    expect(list).toMatchObject({ pages: [{ location }], leftOut })
  },
)
