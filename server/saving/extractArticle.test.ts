/*
 * Feeds small handmade pages to extractArticle and pins what must come back: html, title, author,
 * day, summary, language and word count. Cases that only need a head and some text go through
 * read, while those that need another address, a broken frame or no article element call
 * extractArticle directly. A table row holds its input together with what is expected. Some checks
 * compare the whole html, others look for a fragment, and others strip the tags first so that only
 * words and their order count. The constants and small builders stand above the tables that use
 * them, because those tables are evaluated while the module loads.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

/**
 * Puts head and body into a page with one article element, at an address inside /posts/, so that a
 * relative address such as pic.png resolves to /posts/pic.png. The query is added behind the
 * address for a test that asks for the same page with a search part. The exclamation mark tells
 * the compiler that a result is there; if null came back, reading a field of it would throw and
 * fail the test.
 */
const read = (head: string, body: string, query = '') =>
  extractArticle(
    `<html><head>${head}</head><body><article>${body}</article></body></html>`,
    `https://site.example/posts/one${query}`,
  )!

/**
 * Both layouts of the discussion below give this same sentence to their posts, so a post can be
 * told from another by the name in its link alone, and the nesting can be checked by names.
 */
const SENTENCE = 'The trick is the shape of the bow, which rides up and breaks the ice by weight.'

// The page is at /posts/one. Without a base the picture lies beside it, in /posts/; a base of "/"
// moves it to the root, and a base that begins with two slashes takes its scheme from the page. A
// base that is a script is no place to resolve against, so the address of the page counts again
// and the last row gives the same result as the first.
test.each([
  ['', 'https://site.example/posts/pic.png'],
  ['<base href="/">', 'https://site.example/pic.png'],
  ['<base href="//cdn.example/a/">', 'https://cdn.example/a/pic.png'],
  ['<base href="javascript:a()">', 'https://site.example/posts/pic.png'],
])('with the head %j a picture is at %s', (head, address) => {
  // The closing quote belongs to what is looked for, so an address that goes on behind pic.png
  // would not pass.
  expect(read(head, '<p>Some words.<img src="pic.png"></p>').html).toContain(`src="${address}"`)
})

// A link into the text itself is stored as its bare fragment, whether it was written as a
// fragment, as a relative address or in full. That needs a target in the text: nothing is called
// "comments" here, so that link becomes a full address and leads back to the site. The last row
// has a fragment that exists here too, but it belongs to another page and must keep that page's
// address.
test.each([
  ['#note-1', '#note-1'],
  ['one#note-1', '#note-1'],
  ['https://site.example/posts/one#caf%C3%A9', '#caf%C3%A9'],
  ['#comments', 'https://site.example/posts/one#comments'],
  ['two#note-1', 'https://site.example/posts/two#note-1'],
])('the link %s becomes %s', (href, stored) => {
  // Two kinds of targets: an id on a list item, and a name on an anchor. The name holds a plain é,
  // while the link in the table writes it as %C3%A9, so the two match only after decoding.
  const notes = '<ol><li id="note-1">A note.</li><li><a name="café">Another.</a></li></ol>'
  const { html } = read('', `<p>Some <a href="${href}">words</a>.</p>${notes}`)
  expect(html).toContain(`href="${stored}"`)
})

// Runs the same song twice, once with block elements and once with inline ones, since pages build
// the pairs of chord and syllables from either.
test.each([
  ['div', 'in boxes above them'],
  ['span', 'in their line'],
])('the chords of a song stand in brackets before their syllables: %s, %s', (box) => {
  // One pair: a box that holds the chord in a box of its own and, after it, the syllables that are
  // sung to it.
  const part = (chord: string, words: string) =>
    `<${box}><${box} class="chord">${chord}</${box}><${box}>${words}</${box}></${box}>`
  // The word "harbour" is cut between two pairs, "har" and "bour wall". The expected line has [C]
  // right inside the word, so no blank may be added where two pairs meet.
  const song = ['G', 'Em', 'D/F#'].map(
    (chord) => `<div>${part(chord, 'Lights on the har')}${part('C', 'bour wall')}</div>`,
  )
  const { html } = read('', song.join(''))
  // Cuts the html at its paragraphs and strips the tags, which gives one entry for each line.
  // Looking for a value in an array asks for an equal entry, so the line of the song must fill a
  // paragraph alone, with nothing before or after it.
  const lines = html.split('<p>').map((line) => line.replace(/<.*?>/g, ''))
  expect(lines).toContain('[D/F#]Lights on the har[C]bour wall')
})

// Here the verse is a single paragraph of eight lines with four chords each, 32 in all, and the
// chords stand directly before their words without a box around the pair.
test('each chord above a line of words has its brackets, also in a long verse', () => {
  const line = ['G', 'D', 'Em', 'C'].map((it) => `<span class="chord">${it}</span>Lights on the `)
  const { html } = read('', `<p>${Array(8).fill(line.join('')).join('<br>')}</p>`)
  // The blank at the end of "Lights on the " has to survive in front of the next bracket, and [C]
  // must follow [Em] just as the source has them.
  expect(html.replace(/<.*?>/g, '')).toContain('[Em]Lights on the [C]Lights')
})

// Both class names contain the word chord, yet this is a lesson in prose. Bold chord names in
// paragraphs of their own, followed by long explanations, must stay paragraphs and not be folded
// into lines of a song.
test.each(['hentry category-guitar-chords', 'chord-lesson'])('%s keeps its paragraphs', (name) => {
  const rule = 'Put your finger on the third fret, and strum. '.repeat(3)
  const lesson = ['G', 'D', 'Em', 'C'].map((chord) => `<p><b>${chord}</b></p><p>${rule}</p>`)
  const { html } = read('', `<div class="${name}">${lesson.join('')}</div>`)
  // Accepts b or strong around the chord name. What counts is that the paragraph closes right
  // behind it, so the explanation has not been pulled into the same paragraph.
  expect(html).toMatch(/<p><(b|strong)>Em<.*?><\/p>/)
})

// Two ways to show who answers whom. In the first, posts are sibling table rows and depth is only
// visible in the width of an empty picture: depth times 40, so 0, 40 or 80. In the second, answers
// stand in a child box inside their post and the depth argument is unused. The wrap function gives
// the rows of the first layout the table that they need.
test.each([
  [
    'by how wide an empty picture is',
    (name: string, depth: number, answers: string) =>
      `<tr><td><table><tr><td><img src="s.gif" height="1" width="${depth * 40}"></td><td><a href="/${name}">${name}</a> <a href="javascript:a()">[–]</a><p>${SENTENCE}</td></tr></table></td></tr>${answers}`,
    (answers: string) => `<table>${answers}</table>`,
  ],
  [
    'by the box that it stands in',
    (name: string, _: number, answers: string) =>
      `<div class="thing comment"><p><a href="/${name}">${name}</a></p><p>${SENTENCE}</p><ul><li><a href="/r/${name}">reply</a></li></ul><div class="child">${answers}</div></div>`,
    (answers: string) => answers,
  ],
])('a discussion tells who answers whom %s', (_, write, wrap) => {
  // Ann is answered by Bo and Di, and Bo by Cy; Ed, added below, answers nobody. In the table
  // layout the rows come out flat in the order Ann, Bo, Cy, Di, Ed with widths 0, 40, 80, 40, 0,
  // so going back from 80 to 40 has to close two posts before Di opens.
  const answers = write('Ann', 0, write('Bo', 1, write('Cy', 2, '')) + write('Di', 1, ''))
  const { html } = extractArticle(
    `<title>Ice</title><table><tr><td>${wrap(answers + write('Ed', 0, ''))}<a href="#">↑</a></td></tr></table>`,
    'https://site.example/forum/1',
  )!
  // Collects, in order, where a post begins, where it ends, and links whose text ends in a word.
  // The reply links of the second layout would be caught here as well, so they must be gone from
  // the html for the result to fit.
  const posts = html.match(/<article class="qv-discussion-post">|<\/article>|>\w+<\/a>/g)!
  // Turns the pieces into a short formula: a link gives its name, a closing tag is known by the
  // slash at its second character and gives ")", and what is left gives "(". A wrong parent moves
  // a bracket and shows at once in the string.
  expect(
    posts.map((it) => /\w+(?=<\/a)/.exec(it)?.[0] ?? (it[1] === '/' ? ')' : '(')).join(''),
  ).toBe('(Ann(Bo(Cy))(Di))(Ed)')
})

// With just two short posts there is little to recognise a discussion by, and the menu sits in the
// first row of the same table as the posts. News must not come out as a post of its own or as part
// of the first one.
test('a small discussion begins with its question, and not with the menu of its site', () => {
  const menu = '<table><tr><td><b class="hnname"><a href="/news">News</a></b></td></tr></table>'
  const post = (name: string) => `<tr><td><a href="/${name}">${name}</a> Does it rise?</td></tr>`
  const { html } = extractArticle(
    `<title>Ice</title><table id="hnmain"><tr><td>${menu}</td></tr>${post('Ann')}${post('Bo')}</table>`,
    'https://site.example/item?id=1',
  )!
  expect(html.match(/\w+(?=<\/a>)/g)).toEqual(['Ann', 'Bo'])
})

// A sheet that moves numbers to the margin doesn't say whether the text needs them. Marks of
// printed pages and line numbers in steps of five go, but numbers that begin steps, years at the
// end of a line and the cents of a price stay. The write function of a row decides where the
// number sits in its paragraph.
test.each([
  [
    'without the numbers of printed pages',
    ['[Pg 11]', '[Pg 12]', '[Pg 13]'],
    (mark: string) => `<p>She saw the ${mark}masts.</p>`,
    'She saw the masts.',
  ],
  [
    'without those of its lines',
    ['5', '10', '15'],
    (mark: string) => `<p>Of the coast${mark}</p>`,
    'Of the coastOf the coast',
  ],
  [
    'with those of its steps',
    ['1', '2', '3'],
    (mark: string) => `<p>${mark} Cut the bread.</p>`,
    '3 Cut the bread.',
  ],
  [
    'with the years of its lines',
    ['1998', '2003', '2019'],
    (mark: string) => `<p>A new quay ${mark}</p>`,
    'A new quay 2019',
  ],
  [
    'with what things cost',
    ['99', '49', '50'],
    (mark: string) => `<p>Only $3.${mark}</p>`,
    'Only $3.49',
  ],
])('a text whose sheet moves numbers aside is saved %s', (_, numbers, write, expected) => {
  // The number is wrapped in a positioned span and an anchor with an id, then set into its
  // paragraph, so the three paragraphs of a row differ only in their numbers.
  const marks = numbers.map((it) => write(`<span class="n"><a id="n${it}">${it}</a></span>`))
  const { html } = read('<style>.n { position: absolute; left: 92% }</style>', marks.join(''))
  // Paragraphs run together once the tags are gone. "Of the coastOf the coast" therefore shows
  // that nothing is left between two lines, and "Only $3.49" that the second number still follows
  // its point.
  expect(html.replace(/<.*?>/g, '')).toContain(expected)
})

// The page was asked for with a query, but the link names its address without one. Both mean the
// same page, so the link must still become a bare fragment, or it would lead out of the saved
// text.
test('a link to a note finds it in a page that was asked for with a word on who did', () => {
  const words = '<p>Words<a href="/posts/one#note-1">1</a></p><p id="note-1">A note.</p>'
  expect(read('', words, '?ref=letter').html).toContain('href="#note-1"')
})

// Counting at blanks would not do. An apostrophe or a hyphen inside a word doesn't split it, the
// vowel signs of Hindi belong to their letters, and Chinese and Japanese have no blanks at all, so
// their words must be found in the running text: the Japanese row has four of them plus the name.
test.each([
  ['It’s a well-known fact.', 4],
  ['हिन्दी एक भाषा है', 4],
  ['我们今天喜欢阅读。', 4],
  ['私は学生です、Ann。', 5],
])('%s has %i words', (text, count) => {
  expect(read('', `<p>${text}</p>`).wordCount).toBe(count)
})

// Broken or unusual frames that browsers still read: no closing tags, a body tag inside the string
// of a script, text behind the end of the page. In the XML page a script that closes itself ends
// there, or it would swallow the title. In the last row the same slash means nothing, so the code
// up to the closing tag stays out of the text.
test.each([
  '<!doctype html><title>Tides</title><body><p>Some words.',
  '<title>Tides</title><script>"<body>"</script><p>Some words.',
  '<html><head><title>Tides</title></head><body></body></html><p>Some words.',
  '<?xml version="1.0"?><html><head><script src="a"/><title>Tides</title></head><p>Some words.',
  '<title>Tides</title><script type="a"/>if (a < b) go()</script><style/>p {}</style><p>Some words.',
])('the page %s is read as a browser reads it', (page) => {
  // A word count of 2 proves both sides: the two words of the paragraph were found, and neither
  // code nor the title was counted with them. Only the fields named here are compared.
  expect(extractArticle(page, 'https://a.example')).toMatchObject({ title: 'Tides', wordCount: 2 })
})

/**
 * The name of the site as a page declares it in its head. Together with the logo below it lets the
 * rows tell which part of a title is the site and which the headline.
 */
const SITE = '<meta property="og:site_name" content="The Saltmarsh Review">'
/**
 * A first-level heading that links to the front page. It looks like a headline but names the site,
 * so it must not win over the rest of the title.
 */
const LOGO = '<h1><a href="/">The Saltmarsh Review</a></h1>'

// Columns are title, further head, headings and the expected headline. A part that names the site
// or a section is cut, at either end; a heading that equals one part chooses that part. Cutting
// has limits: "Bread: a history" stays whole since its heading is whole, a title with a colon
// stays whole without a heading, and the search page keeps its full title. The row with loose
// accents expects them joined to their letters, so text and title compare equal.
test.each([
  ['Seaweed Bread | The Saltmarsh Review', SITE, '', 'Seaweed Bread'],
  ['The Saltmarsh Review: Seaweed Bread', SITE, LOGO, 'Seaweed Bread'],
  ['Seaweed Bread - Recipes - Saltmarsh', '', '<h1>Seaweed Bread</h1>', 'Seaweed Bread'],
  ['The Saltmarsh Review | Bread', '', LOGO, 'Bread'],
  [
    'The Saltmarsh Review » Blog Archive » Bread',
    '',
    `<h1><a href="https://site.example/">The Saltmarsh Review</a></h1><h2>Bread</h2>`,
    'Bread',
  ],
  ['Bread: a history', '', '<h1>Bread: a history</h1>', 'Bread: a history'],
  ['', '', '<h1>Bread</h1>', 'Bread'],
  ['Search - The Tide Book', '', '<h1>The Tide Book</h1>', 'Search - The Tide Book'],
  ['Half-tide - The Tide Book', '', '<h1>Half-tide</h1>', 'Half-tide'],
  ['Dulse: what the tide leaves us', '', '<h1>Dulse</h1>', 'Dulse'],
  ['Dulse: what the tide leaves us', '', '', 'Dulse: what the tide leaves us'],
  [
    'Shore: What the tide leaves us',
    '',
    '<h1>What the tide leaves us</h1>',
    'What the tide leaves us',
  ],
  [
    'Parking | Town of Porthaven',
    '',
    '<h1>Parking</h1><footer><h3>Town of Porthaven</h3></footer>',
    'Parking',
  ],
  [
    'Garden Notes » How bees find home',
    '',
    `<header><h1>Garden Notes</h1></header><article><header><h2>How bees find home</h2></header><p>${'A bee flies. '.repeat(20)}</p></article>`,
    'How bees find home',
  ],
  ['Прилив и отлив', '', '<h1>Прилив и отлив</h1>', 'Прилив и отлив'],
  ['Thuy\u0309 trie\u0302\u0300u', '', '<h1>Thuy\u0309 trie\u0302\u0300u</h1>', 'Thuỷ triều'],
  ['霧の中の灯台 | 港', '', '<h1>霧の中の灯台</h1>', '霧の中の灯台'],
])('a page titled %j is called by its headline, which the text does not repeat', (...row) => {
  // The row arrives as a rest parameter, and the name of the test prints just the title, its first
  // value.
  const [title, head, heading, headline] = row
  const article = read(`<title>${title}</title>${head}`, `${heading}<p>Some words.</p>`)
  expect(article.title).toBe(headline)
  // The headline directly before a tag would be a heading or paragraph that ends with it. The same
  // words in the middle of a sentence would not trip this.
  expect(article.html).not.toContain(`${headline}<`)
})

// A frame becomes an embed only for a player that is known. With a blank source the waiting
// address counts, and one that begins with two slashes is given https. The frame of the unknown
// host leaves nothing.
test.each([
  ['src="https://www.youtube.com/embed/a"', 'https://www.youtube.com/embed/a'],
  ['src="about:blank" data-src="//player.vimeo.com/video/1"', 'https://player.vimeo.com/video/1'],
  ['src="https://ads.example/embed/a"', undefined],
])('a frame with %s is embedded as %s', (attributes, address) => {
  const frame = `<figure><div><iframe ${attributes}></iframe></div></figure>`
  const { html } = read('', `<p>Some words.</p>${frame}<p>More words.</p>`)
  // Without an embed the match is null and the optional chain gives undefined, which is just what
  // the row for the unknown host expects.
  expect(html.match(/<embed src="(.*?)"/)?.[1]).toBe(address)
  expect(html).not.toContain('iframe')
})

/**
 * The one address that six different kinds of markup below must lead to, whatever form the page
 * gives it in.
 */
const FILM = 'https://www.youtube.com/embed/a'

// In these rows the film is a waiting frame with a copy for readers without scripts, a box with
// the address in an attribute, a frame escaped inside an attribute, JSON with escaped slashes and
// a short address, an element that has just the id, or a preview picture whose address contains
// the id. Where a film is named twice, it must still come out once.
test.each([
  `<iframe src="about:blank" data-lazy-src="${FILM}"></iframe><noscript><iframe src="${FILM}"></iframe></noscript>`,
  `<div data-src="${FILM}" data-id="a"></div><noscript><iframe src="${FILM}"></iframe></noscript>`,
  `<div data-html="&lt;iframe src=&quot;${FILM}&quot;&gt;&lt;/iframe&gt;"></div>`,
  `<div data-settings="{&quot;url&quot;:&quot;https:\\/\\/youtu.be\\/a&quot;}"><div role="button">Play</div></div>`,
  '<lite-youtube videoid="a"></lite-youtube>',
  '<button class="react-player__preview" style="background-image:url(https://i.ytimg.com/vi/a/hqdefault.jpg);border:none"><i></i></button>',
])('a film that a page shows only by script is there, once: %s', (film) => {
  const { html } = read('', `<p>Some words.</p><div>${film}</div><p>More words.</p>`)
  // Comparing the whole list of embeds catches both a film that is lost and one that is there
  // twice.
  expect(html.match(/<embed src="(.*?)"/g)).toEqual([`<embed src="${FILM}"`])
  // It may play nothing here.
  expect(html).toContain('<a href="https://www.youtube.com/watch?v=a">')
})

// An attribute with the address of a film must not turn its element into a player when that
// element has words of its own, be it a chapter with a film behind it or a link inside a sentence.
test.each([
  `<section data-background="${FILM}"><h2>The harbour</h2></section>`,
  `<p>See <a href="#" data-film="${FILM}">the harbour</a> by night.</p>`,
])('words that a film runs behind or belongs to are kept: %s', (part) => {
  expect(read('', `<p>Some words.</p>${part}<p>More words.</p>`).html).toContain('harbour<')
})

// Hosts of charts and sounds that are known leave a link, the unknown one leaves nothing. In both
// cases the words around the frame stay, although their box has "related" in its class name, which
// would fit a list of other articles.
test.each([
  ['https://datawrapper.dwcdn.net/aB1/2/', true],
  ['https://open.spotify.com/embed/episode/aB1', true],
  ['https://share.transistor.fm/e/aB1', true],
  ['https://ads.example/aB1/2/', false],
])('a chart or a sound of another site is a link to it: %s', (address, isLinked) => {
  const facts = `<h3>High tides</h3><p>${'The sea is two hands higher than it was. '.repeat(2)}</p>`
  // slice(6) drops "https:", so the frame is written with two slashes in front, and the link still
  // has to come out with its scheme. The title of the frame is what the link will say.
  const frame = `<div class="related-facts">${facts}<iframe title="Tides by month" src="${address.slice(6)}"></iframe></div>`
  const { html } = read('', `<p>Some words.</p>${frame}<p>${'More words. '.repeat(30)}</p>`)
  expect(html).toContain('two hands higher')
  expect(html.includes(`<p><a href="${address}">Tides by month</a></p>`)).toBe(isLinked)
})

// A script that would write something into the text is replaced by a link to what it would show.
// For the first row the ending .js and the query leave the address, and the file named in that
// query becomes the words of the link. In the second row the address comes from an attribute, not
// from the source of the script. A script of an unknown host gives no address and no words.
test.each([
  [
    'src="https://gist.github.com/ann/0a.js?file=tide.py"',
    'https://gist.github.com/ann/0a',
    'tide.py',
  ],
  ['src="//site.example/w.js?2" data-telegram-post="tides/12"', 'https://t.me/tides/12', 't.me'],
  ['src="https://ads.example/ann/0a.js"', undefined, ''],
])(
  'what a script of another site puts into a text is a link to it: %s',
  (names, address, words) => {
    const { html } = read('', `<p>Here it is:</p><script ${names}></script><p>More words.</p>`)
    // The whole html is compared, so the unknown script may not even leave an empty paragraph
    // between the other two.
    expect(html).toBe(
      `<p>Here it is:</p>${address ? `<p><a href="${address}">${words}</a></p>` : ''}<p>More words.</p>`,
    )
  },
)

// What the page offers to readers without scripts decides. If that is the code itself, the code is
// kept and the link would only repeat it; if it is a sentence with a link, the address must still
// be there at the end.
test('code that a script of another site shows is there where the page has it, too', () => {
  const code = '<pre>if tide:\n  sail()</pre>'
  const script = '<script src="https://gist.github.com/ann/0a.js"></script>'
  expect(read('', `<p>Run:</p><noscript>${code}</noscript>${script}`).html).toBe(
    `<p>Run:</p>${code}`,
  )
  const link = '<a href="https://gist.github.com/ann/0a">Gist</a>'
  expect(read('', `<p>Run:</p>${script}<noscript>View it on ${link}.</noscript>`).html).toContain(
    'href="https://gist.github.com/ann/0a"',
  )
})

// The quotation links to the post, and the frame shows the same post by its embed address with a
// fragment added. They mean one thing, so a second link for the frame would be a repetition.
test('a post of another blog is linked once', () => {
  const link =
    '<blockquote><a href="https://blog.example/boat/">How to Wake a Boat</a></blockquote>'
  const card = 'class="wp-embedded-content" src="https://blog.example/boat/embed/#?secret=a"'
  const { html } = read('', `<p>Some words.</p>${link}<iframe ${card}></iframe>`)
  expect(html.match(/href/g)).toHaveLength(1)
})

// A sound is written as a video element with its full address, whether the source stands on the
// audio element or on a child of it. An audio element without any source can't play and leaves no
// player.
test.each([
  ['<figure><audio src="a.mp3"></audio><figcaption>A gull</figcaption></figure>', true],
  ['<p><audio controls><source src="a.mp3"><a href="a.mp3">Download</a></audio></p>', true],
  ['<div><audio></audio></div>', false],
])('a sound is played as apps can: %s', (sound, isPlayed) => {
  const { html } = read('', `<p>Some words.</p>${sound}<p>More words.</p>`)
  expect(/<video.* src="https:\/\/site.example\/posts\/a.mp3"/.test(html)).toBe(isPlayed)
  // The link inside an audio element is meant for browsers that can't play it. It must not show up
  // as text beside the player.
  expect(html).not.toContain('Download')
})

// Each point of the law is a table of its own with the mark in a narrow column and the words in a
// wide one, and a point below another is a table inside the wide cell.
test('the points of a law stand below the one that they belong to', () => {
  const write = (name: string, words: string) =>
    `<table><col width="4%"/><col width="96%"/><tbody><tr><td>${name}</td><td><p>${words}</td></tr></tbody></table>`
  // Point (2) closes its paragraph before the inner table begins, while the other points leave
  // theirs open. The check then reads columns, tables and marks in order and asks that (a) follows
  // (2) with no column element behind (2).
  const { html } = read(
    '',
    write('(1)', 'Law.') + write('(2)', `Place:</p>${write('(a)', 'Home.')}`),
  )
  // Without a table around it, a browser would take a column for the end of the cell.
  expect(html.match(/<col\b|<table|\(\w\)/g)!.join('')).toMatch(/\(2\)(?!.*<col).*\(a\)/)
})

// These elements carry just the id of a film and no address. Each of the three sites has its own
// pattern for the player into which the id is set; the id "a-1" has a hyphen so that a pattern for
// plain letters and digits would fail.
test.each([
  ['youtube', 'https://www.youtube.com/embed/a-1'],
  ['vimeo', 'https://player.vimeo.com/video/a-1'],
  ['dailymotion', 'https://www.dailymotion.com/embed/video/a-1'],
])('a player of %s on an AMP page is embedded', (site, address) => {
  const player = `<amp-${site} data-videoid="a-1" width="480" height="270"></amp-${site}>`
  const { html } = read('', `<p>Some words.</p>${player}<p>More words.</p>`)
  expect(html).toContain(`<embed src="${address}"`)
})

// Ids in attributes become links to the post, and a quotation that the element already contains is
// kept as text. Sounds are saved as a video element with a mark that says so. In the rows for film
// and sound the closing tag follows right behind the opening one, so the words for old browsers or
// an inner player can't be inside.
test.each([
  ['<amp-twitter data-tweetid="12"><i></i></amp-twitter>', 'href="https://x.com/i/status/12"'],
  [
    '<amp-twitter data-tweetid="12"><blockquote placeholder><p>Ebb.</p></blockquote></amp-twitter>',
    'Ebb.',
  ],
  [
    '<amp-instagram data-shortcode="a-1"></amp-instagram>',
    'href="https://www.instagram.com/p/a-1"',
  ],
  [
    '<amp-facebook data-href="https://www.facebook.com/tides/posts/1"></amp-facebook>',
    'href="https://www.facebook.com/tides/posts/1"',
  ],
  ['<amp-gist data-gistid="0a"></amp-gist>', 'href="https://gist.github.com/0a"'],
  [
    '<amp-soundcloud data-trackid="12"></amp-soundcloud>',
    'href="https://w.soundcloud.com/player/?url=https%3A//api.soundcloud.com/tracks/12"',
  ],
  [
    '<amp-video src="/a.mp4"><div fallback>Your browser plays nothing.</div></amp-video>',
    '<video controls src="https://site.example/a.mp4"></video>',
  ],
  [
    '<amp-audio src="/a.mp3"><audio controls></audio></amp-audio>',
    '<video data-qv-sound="true" controls src="https://site.example/a.mp3"></video>',
  ],
])('what an AMP page shows by elements of its own is kept: %s', (element, kept) => {
  expect(read('', `<p>Some words.</p>${element}<p>More words.</p>`).html).toContain(kept)
})

// Words such as "Posted by" or "par", days, times, zones and ages are cut from a byline, also
// where a date is glued to the name. What looks the same may belong to a name: one begins with a
// weekday, one with "von", and one ends in a time. A line that has only a time, or only an
// address, names nobody and gives an empty string.
test.each([
  ['Sunday Aborisade', 'Sunday Aborisade'],
  ['24/7 Wall St.', '24/7 Wall St.'],
  ['Posted by Ann Lee', 'Ann Lee'],
  ['June 5, 2020 by Ann Lee', 'Ann Lee'],
  ['Ann Lee Tuesday, Aug. 17, 2010', 'Ann Lee'],
  ['Anna Martin 12 May 2024', 'Anna Martin'],
  ['Steve Marshall 2 hours ago', 'Steve Marshall'],
  ['Juan Pérez | marzo 5, 2013', 'Juan Pérez'],
  ['Ann Lee2013-07-19 06:40:50 UTC', 'Ann Lee'],
  ['9:39AM BST 05 Oct 2011', ''],
  ['Ann Lee | 10:50', 'Ann Lee'],
  ['Publié le 4 mars 2021 à 10h00 par Anne Dupont', 'Anne Dupont'],
  ['von Humboldt', 'von Humboldt'],
  ['Автор: Иван Петров', 'Иван Петров'],
  ['Studio 19:30', 'Studio 19:30'],
  ['site.example/ann-lee', ''],
])('the author of a text "%s" is called "%s"', (line, name) => {
  const byline = `<p class="byline">${line}</p>`
  expect(read('', `${byline}<p>The tide comes.</p>`).author).toBe(name)
})

// Each row says what is kept, gives the markup, and then the exact fragment the saved html must
// contain. Many rows limit one another, so read them in pairs: a list with a cross and a tick
// keeps both signs, while a list with the same tick before each point loses them as mere buttons;
// a full and an empty star become ★☆, but stars that carry values to click stay silent. When a
// rule is changed for one row, its neighbours show what it must leave alone.
test.each([
  [
    'addresses that are hidden from robots',
    '<p>Write to <a href="/cdn-cgi/l/email-protection"><span class="__cf_email__" data-cfemail="5a3b34341a3b743f223b372a363f">[email&#160;protected]</span></a></p>',
    '<a href="mailto:ann@a.example"><span>ann@a.example<',
  ],
  [
    'an address in pieces',
    `<p>Write to <joomla-hidden-mail first="${btoa('ann')}" last="${btoa('a.example')}">It is protected.</joomla-hidden-mail></p>`,
    '<p>Write to <a href="mailto:ann@a.example">ann@a.example</a></p>',
  ],
  [
    'an address that a script puts together',
    `<p>Write to <span id="cloak1">It is protected.</span><script>var addy1 = '&#97;nn+b' + '&#64;';
    addy1 = addy1 + 'a' + '&#46;example'; var addy_text1 = 'A' + 'nn';</script></p>`,
    '<p>Write to <a href="mailto:ann+b@a.example">Ann</a></p>',
  ],
  [
    'whom a newsletter names, its galleries and what it quotes',
    `<p>Ask <span class="mention-wrap" data-attrs='{"name":"Ann &amp;amp; Bo"}'></span>.</p>
    <div class="image-gallery-embed" data-attrs='{"gallery":{"images":[{"src":"https://a.example/net.png"}],"caption":"Nets"}}'></div>
    <div class="twitter-embed" data-attrs='{"url":"https://b.example/1","full_text":"The wall\\nfell.","name":"Cy"}'></div>
    <div class="twitter-embed" data-attrs='{'></div>`,
    '<p>Ask Ann &amp;amp; Bo.</p>\n    <figure><img src="https://a.example/net.png"><figcaption>Nets</figcaption></figure>\n    <blockquote><p>The wall<br>fell.</p><p>— <a href="https://b.example/1">Cy</a></p></blockquote>',
  ],
  [
    'what stands in the attributes of elements of its own',
    `<va-accordion-item header="Am I late?"><p>Call <va-telephone contact="8555747292"></va-telephone> (<va-telephone contact="711" tty></va-telephone>) or
    <va-link href="/form" text="get the form"></va-link>.</p></va-accordion-item>`,
    '<h3>Am I late?</h3><p>Call 855-574-7292 (TTY: 711) or\n    <a href="https://site.example/form">get the form</a>.</p>',
  ],
  [
    'the lines of code without a box',
    '<gfg-panel>\n<code class="language-python3">\nif high:\n    wait()\n</code></gfg-panel><p>Never <code class="language-py">wait\nlong</code>.</p>',
    'if high:\n    wait()\n</code></pre>',
  ],
  [
    'the slides of a blog',
    `<p class="jetpack-slideshow-noscript">This slideshow requires JavaScript.</p>
    <div class="jetpack-slideshow" data-gallery='[{"src":"https:\\/\\/a.example\\/b.png","alt":"","caption":"Ann&amp;#8217;s"},{"src":"/c.png"}]'></div>`,
    '<figure><img src="https://a.example/b.png" alt=""><figcaption>Ann’s</figcaption></figure><figure><img src="https://site.example/c.png" alt=""></figure>',
  ],
  [
    'the tracks of a playlist',
    '<p>Listen.</p><div class="wp-playlist"><audio controls></audio><noscript><ol><li><a href="/alto.mp3">Alto</a></li></ol></noscript></div><p>Sing.</p>',
    '<p>Listen.</p><ol><li><a href="https://site.example/alto.mp3">Alto</a></li></ol><p>Sing.</p>',
  ],
  [
    'the notes and the code of a paper for the web',
    '<p>It rose<d-footnote>At four.</d-footnote>.</p><d-code block>if tide:\n  sail()</d-code>',
    '<p>It rose<sup>1</sup>.</p><p><sup>1</sup> At four.</p><pre>if tide:\n  sail()</pre>',
  ],
  [
    'code without its copies',
    `<div class="crayon-syntax"><div><textarea class="crayon-plain" readonly>if tide:\n  sail()</textarea></div><div><table><tr><td><div class="crayon-line">if tide:</div><div class="crayon-line">  sail()</div></td></tr></table></div></div><p>Or:</p>
    <div class="wp_syntax"><pre>sail()</pre><p class="theCode" style="display:none">sail()</p></div><p>It runs.</p>`,
    '<pre>if tide:\n  sail()\n</pre><p>Or:</p>\n    <pre>sail()</pre><p>It runs.</p>',
  ],
  [
    'no answer of a form that nobody has sent',
    '<p>The quay is shut.</p><div class="w-form-done"><div>Thank you!</div></div><p>It opens in May.</p>',
    '<p>The quay is shut.</p><p>It opens in May.</p>',
  ],
  [
    'the card of a link with the name of its site',
    '<figure><a href="/t"><div>Timetable</div><div><img class="kg-bookmark-icon" src="/i.png"><span class="kg-bookmark-author">Ferry Co</span><span class="kg-bookmark-publisher">Ann</span></div></a></figure>',
    '<img height="20" width="20" src="https://site.example/i.png"><span>Ferry Co</span> • <span>Ann</span>',
  ],
  [
    'a serial without the line for readers of stolen copies',
    '<style>.c7 { display: none; speak: never }</style><div class="chapter-content"><p>It rose.</p><span class="c7">This story is stolen.</span><p>It fell.</p></div>',
    '<p>It rose.</p><p>It fell.</p>',
  ],
  [
    'nothing that stands there in cipher',
    '<p>The quay is shut.</p><div class="subscriber-only encrypted-content" style="display: none"><p>kAm%96 42D2 :D @A6? 282:? 2?5 6G6CJ@?6 &lt;?@HD :E H6== 6?@F89]k^Am</p></div><p>Subscribe.</p>',
    '<p>The quay is shut.</p><p>Subscribe.</p>',
  ],
  [
    'the signs of a table',
    '<table><tr><td>Bus</td><td><i class="fa fa-check"></i></td><td><i class="fa fa-times-circle"></i></td></tr></table>',
    '<td>✓ </td><td>✗ </td>',
  ],
  [
    'the drawn signs of a table',
    '<table><tr><td>Bus</td><td><svg class="icon"><use xlink:href="/icons.svg#icon-check"></use></svg></td><td><svg class="lucide-x"><path d="M0 0"/></svg></td></tr></table>',
    '<td>✓ </td><td>✗ </td>',
  ],
  [
    'signs that only have a label',
    '<table><tr><td>Bus</td><td><svg role="img" aria-label="Not included"><path d="M0 0"/></svg></td></tr></table>',
    '<td>Not included</td>',
  ],
  [
    'the signs of a list',
    '<ul><li><i class="icon-no"></i>Bus</li><li><i class="icon-yes"></i>Lunch</li></ul>',
    '<li>✗ Bus</li><li>✓ Lunch</li>',
  ],
  [
    'what a price holds and what not, without a list',
    '<p><i class="fa fa-check"></i>Lunch<br><i class="fa fa-times"></i>Bus</p><div><div><i class="fa fa-times"></i>Tea</div></div>',
    '<p>✓ Lunch<br>✗ Bus</p><p>✗ Tea</p>',
  ],
  [
    'no cross that closes a box',
    '<p><i class="icon-close"></i>The quay is shut.</p>',
    '<p><i></i>The quay is shut.</p>',
  ],
  [
    'the stars of a review',
    '<p>Food: <i class="fas fa-star"></i> <i class="fas fa-star-half-alt"></i> <i class="far fa-star"></i></p><p>Rooms: <b><span class="fa fa-star checked"></span><span class="fa fa-star"></span></b></p>',
    '<p>Food: ★½☆  </p><p>Rooms: <b>★☆</b></p>',
  ],
  [
    'full marks',
    '<p>Food: <i class="fas fa-star"></i><i class="fas fa-star"></i></p><p>Rooms: <span class="fa fa-star checked"></span><span class="fa fa-star checked"></span></p>',
    '<p>Food: ★★</p><p>Rooms: ★★</p>',
  ],
  [
    'the stars of shops, which lie over outlines, in each cell of a table',
    '<table><tr><td><b class="fa-stack"><i class="fa fa-star"></i><i class="fa fa-star-o"></i></b><b class="fa-stack"><i class="fa fa-star-o"></i></b></td><td><i class="fas fa-star"></i><i class="far fa-star"></i><i class="far fa-star"></i></td><td><i class="fas fa-star"></i><i class="fas fa-star"></i><i class="fas fa-star"></i></td></tr></table>',
    '<td><b>★☆<i></i></b><b></b></td><td>★☆☆</td><td>★★★</td>',
  ],
  [
    'no stars that readers give, or that only a sheet counts',
    '<p>Rate it: <i class="fa fa-star" data-value="1"></i><i class="fa fa-star" data-value="2"></i></p><p>Food: <b style="width:40%"><i class="fa fa-star"></i><i class="fa fa-star"></i></b></p><p>Sea: <b class="on"><i class="fas fa-star"></i></b><b><i class="fas fa-star"></i></b></p>',
    '<p>Rate it: <i></i><i></i></p><p>Food: <b><i></i><i></i></b></p><p>Sea: <b><i></i></b><b><i></i></b></p>',
  ],
  [
    'what an editor has ticked',
    '<ul data-type="taskList"><li data-checked="true" data-type="taskItem"><label><input type="checkbox" checked="checked"><span></span></label><div><p>Tent</p></div></li><li data-checked="false" data-type="taskItem"><label><input type="checkbox"><span></span></label><div><p>Boots</p></div></li></ul>',
    '<li><p>☑ Tent</p></li><li><p>☐ Boots</p></li>',
  ],
  [
    'countries uncrossed',
    '<ul><li><i class="fi fi-no"></i>Norway</li><li><i class="flag-icon flag-icon-no"></i>Norway</li><li><i class="no flag"></i>Norway</li></ul>',
    '<ul><li><i></i>Norway</li><li><i></i>Norway</li><li><i></i>Norway</li></ul>',
  ],
  [
    'no ticks to tap',
    '<ul><li><i class="icon-check"></i>Two eggs</li><li><i class="icon-check"></i>Milk</li></ul>',
    '<li><i></i>Two eggs</li>',
  ],
  [
    'what is struck out or raised',
    '<ul><li style="text-decoration: line-through">Boats</li><li>90 m<b style="vertical-align:super">2</b></li></ul>',
    '<li><s>Boats</s></li><li>90 m<b><sup>2</sup></b></li>',
  ],
  [
    'what is struck out with its row, or its box',
    '<table><tr style="text-decoration:line-through"><td>9 May</td><td>Orchard</td></tr><tr><td>16 May</td><td>Quay</td></tr></table><div style="text-decoration:line-through"><p>At <b>one</b>.</p><p><s>At two.</s></p></div>',
    '<tr><td><s>9 May</s></td><td><s>Orchard</s></td></tr><tr><td>16 May</td><td>Quay</td></tr></tbody></table><p><s>At <b>one</b>.</s></p><p><s>At two.</s></p>',
  ],
  [
    'the day of what was written today, or some hours ago',
    '<p>Ann, <time datetime="2026-12-31T08:12:00+0000">Today at 8:12 AM</time></p><p>Bo, <span title="2026-12-30T09:10:00 1798"><b>about an hour ago</b></span></p><p>For <time datetime="PT5M">5 min</time> on <time datetime="2026-12-29">Tuesday</time></p>',
    '>Dec 31, 2026 at 8:12 AM</time></p><p>Bo, <span title="2026-12-30T09:10:00 1798"><b>Dec 30, 2026</b></span></p><p>For <time datetime="PT5M">5 min</time> on <time datetime="2026-12-29">Tuesday</time></p>',
  ],
  [
    'a picture behind a link, whatever its cut',
    '<p>Ducks come.</p><a href="/duck.jpg?crop=16:9"></a><p>Ducks go.</p>',
    'src="https://site.example/duck.jpg?crop=16:9"',
  ],
  [
    'what has the date of a correction, or none',
    '<p>Take <ins datetime="2026-12-31">12 h</ins> and <span title="2026-12-31">12 kg</span> <time datetime="0000-00-00 00:00:00">today</time>.</p>',
    '12 h</ins> and <span title="2026-12-31">12 kg</span> <time datetime="0000-00-00 00:00:00">today</time>',
  ],
  [
    'what old pages strike out',
    '<p>Rooms are <strike>$99</strike> $49.</p>',
    '<p>Rooms are <s>$99</s> $49.</p>',
  ],
  [
    'the bold and italic letters that only styles make',
    '<p><span style="font-weight:700">Why?</span> <i style="font: italic 1em Arial">Emma</i></p><div style="font-weight: bold"><p>One <span style="font-weight:400">two</span></p></div>',
    '<span><b>Why?</b></span> <i>Emma</i></p><p><b>One </b><span>two</span></p>',
  ],
  [
    'plain what an office program pastes',
    '<b style="font-weight:normal"><p>One <span style="font-weight:700">two</span></p></b><p><strong>Q: <span style="font-weight: 400">A</span></strong></p>',
    '<p>One <span><b>two</b></span></p><p><span><b>Q: </b><span>A</span></span></p>',
  ],
  [
    'bold what another one pastes',
    '<p>All <b style="mso-bidi-font-weight:normal">quiet</b> here.</p>',
    'All <b>quiet</b> here.',
  ],
  [
    'stars',
    '<p>Food: <span role="img" aria-label="4 of 5 stars"><i></i><i></i></span></p>',
    '>4 of 5 stars<',
  ],
  [
    'a number that counts up',
    '<p><span data-from-value="0" data-to-value="412">0</span> pupils</p>',
    '>412</span> pupils',
  ],
  [
    'a number that is not there yet',
    '<div data-number-value="95"><p><span class="value"></span>%</p><h3>Pupils</h3></div>',
    '>95</span>%',
  ],
  [
    'a letter in a viewer',
    '<iframe src="https://view.example/?url=https%3A%2F%2Fa.example%2Fletter.pdf&amp;embedded=true"></iframe>',
    '>letter.pdf</a>',
  ],
  [
    'a map, by a link to its place',
    '<iframe src="https://www.google.com/maps/embed?pb=!1m2!1s0x1!2sHarwick%20Hall!5e0!2sen"></iframe>',
    '<a href="https://www.google.com/maps/search/?api=1&query=Harwick%20Hall">Harwick Hall</a>',
  ],
  [
    'a document, by its site',
    '<iframe src="https://docs.google.com/document/d/a/pub"></iframe>',
    '>docs.google.com</a>',
  ],
  [
    'a route, by the site that offers it',
    '<iframe src="https://walks.example/tour/1/embed?profile=1"></iframe>',
    '>walks.example</a>',
  ],
  [
    'a letter, by the link for browsers that show none',
    '<object data="/letter.pdf"><p>Read <a href="/letter.pdf">the letter</a></p></object>',
    'the letter</a>',
  ],
  [
    'a gallery of links',
    '<div><a href="/1.jpg"><div></div></a><a href="/2.jpg"><div></div></a></div>',
    '<img alt="" src="https://site.example/2.jpg">',
  ],
  [
    'a drawn background',
    '<div role="img" aria-label="The sea" style="background-image:url(/1.jpg)"></div>',
    'alt="The sea"',
  ],
  [
    'a photo that is the background of a figure',
    '<figure><div style="background-image:url(/1.jpg)"></div><figcaption>The sea</figcaption></figure>',
    'src="https://site.example/1.jpg"><figcaption>',
  ],
  [
    'a late background in full size',
    '<div data-original="/1.jpg" style="background-image:url(/20x/1.jpg)"></div>',
    'src="https://site.example/1.jpg"',
  ],
  [
    'a late picture with its size behind its name',
    `<img src="data:image/gif;base64,R0" data-srclazy="/1.jpg/:/rs=w:600">`,
    'src="https://site.example/1.jpg/:/rs=w:600"',
  ],
  [
    'a picture of a gallery once, and whole',
    '<p data-hook="image-item"><img data-hook="gallery-item-image-img-preload" src="/1.jpg/v1/fill/w_9,blur_30/1.jpg"><img data-hook="gallery-item-image-img" src="/1.jpg/v1/fill/w_90/1.jpg"></p>',
    '<p><img src="https://site.example/1.jpg"></p>',
  ],
  [
    'the name of a file that only a script can fetch',
    '<div><button><div data-hook="file-upload-name-container"><span>Tides</span><span>.pdf</span></div><div>Download PDF</div></button></div>',
    '<p><span>Tides</span><span>.pdf</span></p>',
  ],
  [
    'what of a list is done',
    '<ul><li><input type="checkbox" checked disabled> Tent</li><li><input type="checkbox" disabled> Boots</li></ul>',
    '<li>☑  Tent</li><li>☐  Boots</li>',
  ],
  [
    'what of a list is done where its marks only look as if one could tick them',
    '<ul><li><input class="task-list-item-checkbox" checked type="checkbox"> Tent</li></ul>',
    '<li>☑  Tent</li>',
  ],
  [
    'a link whose card stands in a frame',
    '<p><span><iframe src="https://embed.zenn.studio/card#a" data-content="https%3A%2F%2Fa.example%2Ftides"></iframe></span><a href="https://a.example/tides" style="display:none">https://a.example/tides</a></p>',
    '<a href="https://a.example/tides">https://a.example/tides</a>',
  ],
  [
    'a recording that only a site’s own element plays',
    '<section><mpvoice name="Ebb" voice_encode_fileid="Mz_1"></mpvoice></section>',
    '<a href="https://res.wx.qq.com/voice/getvoice?mediaid=Mz_1">Ebb</a>',
  ],
  [
    'what draws a diagram in a frame',
    '<p><iframe src="https://qiita.com/embed-contents/mermaid#a" data-content="graph%20TB%0A%20%20A--%3EB"></iframe></p>',
    '<pre>graph TB\n  A--&gt;B</pre>',
  ],
  [
    'the signs of changed lines once',
    '<pre><code><span class="line diff remove"><span class="diff-prefix">-</span> row()</span>\n<span class="line diff add"><span class="diff-prefix">+</span> sail()</span></code></pre>',
    '<pre><code><span><span>-</span> row()</span>\n<span><span>+</span> sail()</span></code></pre>',
  ],
  [
    'lines that are broken by their class, also beside a link',
    '<p class="whitespace-pre-wrap">Mon 9-5\nTue 10-5\n<a href="/1">Wed</a>\nThu closed\n</p>',
    'Mon 9-5<br>Tue 10-5<br><a href="https://site.example/1">Wed</a><br>Thu closed',
  ],
  [
    'lines that are broken by their style',
    '<p style="white-space: pre-line">\nMon 9-5\nTue 10-5, <b>Wed</b> closed\n</p>',
    'Mon 9-5<br>Tue 10-5, <b>Wed</b> closed',
  ],
  [
    'lines that only empty ones show to be broken as they are written',
    '<div>Fog.\nAll day.\n\nThen rain,\n\nand <b>wind\n</b><i>from the sea</i>.</div><p>One\ntwo</p>',
    '<p>Fog.<br>All day.</p><p>Then rain,</p><p>and <b>wind<br></b><i>from the sea</i>.</p><p>One\ntwo</p>',
  ],
  [
    'paragraphs that begin with a wide blank',
    '<p>\u3000霧。\n\n\u3000雨。\n\n\u3000風。</p>',
    '霧。<br><br>\u3000雨。<br><br>',
  ],
  [
    'lines that are broken by the style of their box, but not those of its markup',
    '<div style="white-space: pre-wrap">\n<p>Mon <i>9-5\nTue</i> 10-5</p>\n<p style="white-space: normal">Wed\nclosed</p></div>',
    '<p>Mon <i>9-5<br>Tue</i> 10-5</p>\n<p>Wed\nclosed</p>',
  ],
  ['no preview', '<img src="/1.jpg/v1/fill/w_147,blur_2/1.jpg">', '/1.jpg"'],
  [
    'a timetable',
    `<table>${'<tr><td></td><td><p>1</p><p>2</p><p>3</p></td><td>4</td></tr>'.repeat(3)}</table>`,
    '<td></td>',
  ],
  [
    'a heading that leads on, with its own tools',
    '<div><h2><a href="/a">The Maritime Museum of the Harbour</a></h2><a href="#m"><svg></svg></a> <a href="/w?a=m&action=edit">edit</a></div>',
    'The Maritime Museum of the Harbour',
  ],
  [
    'a table with a smaller one',
    `<table><tr><th>Fish</th><th>Price</th><th>Place</th></tr><tr><td>Eel</td><td><table><tr><td>Small</td><td>2 g</td></tr></table></td><td>Sea</td></tr></table>`,
    '<td>Sea</td>',
  ],
  [
    'facts with a smaller table',
    `<table><tr><td colspan="2">Norway</td></tr>${'<tr><th>Fact</th><td>1</td></tr>'.repeat(2)}<tr><td colspan="2"><table><tr><td>a</td></tr></table></td></tr></table>`,
    '<th>Fact</th><td>1</td>',
  ],
  [
    'a table in a box of an old page',
    '<table><tr><td>Menu</td><td><table><tr><td>Boat</td><td>8.10</td></tr><tr><td>Bus</td><td>9</td></tr></table></td></tr></table>',
    '<td>8.10</td>',
  ],
  [
    'a heading without the picture of a chain',
    '<h2>Moon</h2><a href="#moon" id="moon"><svg viewBox="0 0 16 16"><path d="M1 1h2"/></svg></a>',
    'id="moon"></a>',
  ],
  [
    'a picture below its heading that a link makes larger',
    '<h2>Moon</h2><a href="#large"><img src="/moon.jpg"></a>',
    'moon.jpg',
  ],
  ['a heading without its sign', '<h2 id="a">Moon<a href="#a">¶</a></h2>', '<h2 id="a">Moon</h2>'],
  [
    'a sign that a sentence needs',
    '<p>See <a href="#12">§</a> 12.<a href="#p">¶</a></p>',
    '§</a> 12.</p>',
  ],
  [
    'a word without the sign that leads to it',
    '<ul><li><p><b id="p.op"></b><b>op</b><a href="#p.op">¶</a> – a sign</p></li></ul>',
    'op</b> – a sign',
  ],
  [
    'a type without the sign that leads to it',
    '<section id="for-List%3CT%3E"><a href="/src">Source</a><a href="#for-List%3CT%3E">§</a><h3>List</h3></section>',
    'Source</a></p><h3>',
  ],
  [
    'a line without the sign that leads to it',
    '<ul><li id="a">Sail <a href="#a">#</a>by day</li></ul>',
    '<li id="a">Sail by day</li>',
  ],
  [
    'a heading without the link that says it again',
    '<div><h2 id="été">Moon</h2><a href="#%C3%A9t%C3%A9"><i></i><span>Section titled “Moon”</span></a></div><p>It rose.</p>',
    '<h2 id="été">Moon</h2><p>It rose.',
  ],
  [
    'code without the numbers beside it',
    '<table><tr><td class="gutter"><pre><b>1</b><br><b>2</b></pre></td><td><pre>tide()<br>moon()</pre></td></tr></table><p>It runs.</p>',
    '</p><pre>tide()\nmoon()</pre><p>',
  ],
  [
    'code that only styles make so',
    '<div class="fragment"><div class="line"><span class="lineno">1</span>if tide:</div><div class="line">  <a href="/b">sail</a>()</div></div><p>It runs.</p>',
    '<pre>if tide:\n  <a href="https://site.example/b">sail</a>()\n</pre>',
  ],
  [
    'code with a box for each line',
    '<pre><code><div class="ec-line"><div class="gutter"><div class="ln">1</div></div><div class="code">if tide:</div></div><div class="ec-line"><div class="code">  sail()</div></div></code></pre><p>It runs.</p>',
    '<pre><code>if tide:\n  sail()\n</code></pre>',
  ],
  [
    'a part of a letter that is there again for phones',
    '<div><p>Ten boats left.</p></div><div style="display:none;mso-hide:all"><p>Ten boats left.</p></div><p>Are all back?</p><div style="display:none;mso-hide:all"><p>They are.</p></div>',
    '<p>Ten boats left.</p><p>Are all back?</p><p>They are.</p>',
  ],
  [
    'a picture that a letter has once more for phones',
    '<div><img src="/boats.jpg" alt="Boats"></div><div style="display:none;mso-hide:all"><img src="/small.jpg" alt="Boats"></div><p>Are all back?</p>',
    '<p><img src="https://site.example/boats.jpg" alt="Boats"></p><p>Are all back?</p>',
  ],
  [
    'a picture that a letter folds away',
    '<p>Ten boats left.</p><div style="display:none;mso-hide:all"><img src="/boats.jpg"></div><p>Are all back?</p>',
    '<p>Ten boats left.</p><p><img src="https://site.example/boats.jpg"></p><p>Are all back?</p>',
  ],
  [
    'a poem without what the editor said of it',
    '<p>It rose.</p><div><label contenteditable="false">Blanks will stay</label><pre>Moon,\n  tide</pre></div>',
    '<p>It rose.</p><pre>Moon,\n  tide</pre>',
  ],
  [
    'code with lines that end by themselves',
    '<pre><code><span class="line">if tide:\n</span><span class="line">  sail()\n</span></code></pre><p>It runs.</p>',
    '<span>if tide:\n</span><span>  sail()\n</span>',
  ],
  [
    'code without the numbers below it',
    '<div class="line-numbers-mode"><pre><code>if tide:</code></pre><div class="line-numbers-wrapper"><span>1</span><br></div></div><p>It runs.</p>',
    '<code>if tide:</code></pre><p>It runs.</p>',
  ],
  [
    'a drawing as small as its author made it',
    '<p>Press <img src="/go.svg" width="1" height="1" style="width:20px;height:auto"> to go.</p>',
    '<img src="https://site.example/go.svg" width="20"',
  ],
  [
    'a sign as small as an editor wrote it',
    '<p>Press <img src="/go.png" style="height:20px; width:20px"> to go.</p>',
    '<img height="20" width="20" src="https://site.example/go.png">',
  ],
  [
    'the picture of a step as small as its author made it',
    '<figure><img src="/go.png" width="512" height="512" style="width:48px;height:auto"></figure><p>Go.</p>',
    '<img data-qv-width="48" src="https://site.example/go.png" width="48" height="48">',
  ],
  [
    'a photo larger than its preview',
    '<figure><img src="/1.jpg/v1/fill/w_147,h_98,blur_2/1.jpg" style="width:147px;height:98px"></figure><p>Go.</p>',
    '<figure><img src="https://site.example/1.jpg"></figure>',
  ],
  [
    'a photo as large as there is room',
    '<figure><img src="/quay.png" width="150" height="100" style="max-width:100%;height:auto"></figure><p>Go.</p>',
    '<img src="https://site.example/quay.png" width="150" height="100">',
  ],
  [
    'a picture without what stood in its place',
    '<div><div><img aria-hidden="true" src="data:image/svg+xml,%3Csvg/%3E"></div><picture><img data-src="/boat.jpg"></picture><script type="module">load()</script></div><p>It sails.</p>',
    '</p><p><picture><img src="https://site.example/boat.jpg"></picture></p><p>It sails.</p>',
  ],
  [
    'code whose lines have a box and an end',
    '<pre><code><div class="token-line">if tide:<br></div><div class="token-line"><span></span><br></div><div class="token-line">  sail()<br></div></code></pre><p>It runs.</p>',
    '<code>if tide:\n\n  sail()\n</code>',
  ],
  [
    'code whose marked lines only end by their style',
    '<pre><code>if tide:\n<span class="gatsby-highlight-code-line">  row()</span><span class="gatsby-highlight-code-line">  sail()</span>  land()</code></pre><p>It runs.</p>',
    '<span>  row()</span>\n<span>  sail()</span>\n  land()',
  ],
  [
    'lines of numbers, where all lines are called after theirs',
    '<pre><code><span class="code-line line-number">31\n</span><span class="code-line line-number">\n</span><span class="code-line line-number">Done</span></code></pre><p>It runs.</p>',
    '<span>31\n</span>\n<span>Done</span>',
  ],
  [
    'which lines are new, without their numbers',
    '<pre><i class="gutter">1</i><i class="gutter">+</i>row()\n<i class="gutter">2</i>sail()</pre><p>It runs.</p>',
    '<pre><i>+</i>row()\nsail()</pre>',
  ],
  [
    'code of nothing but numbers',
    '<pre><button>Copy</button><code class="line-numbers">31\n39</code></pre><p>It runs.</p>',
    '<code>31\n39</code>',
  ],
  [
    'an example that can be run, in one box',
    '<pre><pre class="playground"><code>sail()\n</code></pre></pre><p>It runs.</p>',
    '<pre><code>sail()\n</code></pre><p>',
  ],
  [
    'a coloured 1 that begins the only line of code',
    '<pre><code><span class="line"><span style="color:#79C0FF">1</span><span style="color:#E6EDF3">d6 + 3</span></span></code></pre><p>It rolls.</p>',
    '<span>1</span><span>d6 + 3</span>',
  ],
  [
    'code whose lines begin with their numbers, though nothing calls them so',
    '<pre><div><span>1</span><b>if</b> tide:</div><div><span>2</span>  sail()</div></pre><p>It runs.</p>',
    '<pre><b>if</b> tide:\n  sail()\n</pre>',
  ],
  [
    'code that counts by itself',
    '<pre><div><span>1</span> if by land</div><div><span>2</span> if by sea</div></pre><p>It runs.</p>',
    '<span>1</span> if by land\n<span>2</span> if by sea',
  ],
  [
    'an empty line of code that knows its number',
    '<pre><code>sail()\n<span class="numbered-line" data-line-number="2"></span>\nland()</code></pre><p>It runs.</p>',
    'sail()\n\nland()',
  ],
  [
    'code that an editor writes without its usual element, in a cell',
    '<table><tr><th>Call</th><th>Use</th></tr><tr><td><div class="ql-code-block-container"><select></select><div class="ql-code-block">if tide:</div><div class="ql-code-block">  sail()</div></div></td><td>Leaves port.</td></tr></table>',
    '<pre>if tide:\n  sail()\n</pre></td><td>Leaves port.</td>',
  ],
  [
    'lists within lists, though an editor only says how far in their points stand',
    '<ol><li>Untie</li><li class="ql-indent-1">the front</li><li class="ql-indent-1">the back</li><li>Row</li></ol>',
    '<ol start="1" type="1"><li><p>Untie</p><ol start="1" type="a"><li>the front</li><li>the back</li></ol></li><li>Row</li></ol>',
  ],
  [
    'several kinds of lists in one',
    '<ol><li data-list="ordered">Untie</li><li data-list="bullet">Wait</li><li data-list="ordered">Row</li><li data-list="checked" class="ql-indent-1">Oars</li></ol>',
    '<ol start="1" type="1"><li>Untie</li></ol><ul><li>Wait</li></ul><ol start="2" type="1"><li><p>Row</p><ul><li>☑ Oars</li></ul></li></ol>',
  ],
  [
    'what is done and what is not in lists for each',
    '<ul data-checked="true"><li>Tent</li></ul><ul data-checked="false"><li>Boots</li></ul>',
    '<ul><li>☑ Tent</li></ul><ul><li>☐ Boots</li></ul>',
  ],
  [
    'one picture where a link beside its words leads to its own page',
    '<div><a href="/File:Duck.jpg"><img src="/300px-Duck.jpg"></a><div><div><a href="/File:Duck.jpg" title="Enlarge"></a></div>Ducks</div></div>',
    '300px-Duck.jpg"></a></p><p>Ducks</p>',
  ],
  [
    'both forms of an example',
    '<pre><input type="checkbox"><code>import tide</code><code>require(tide)</code></pre><p>It runs.</p>',
    '<code>import tide</code>\n<code>require(tide)</code>',
  ],
  [
    'which lines are new',
    '<pre><code><span class="line diff remove">row()</span><span class="line diff add">sail()</span><span class="line">land()</span></code></pre><p>It runs.</p>',
    '<span>- row()</span>\n<span>+ sail()</span>\n<span>  land()</span>',
  ],
  [
    'what later tabs show',
    '<button>Paris</button><button>Tokyo</button><div class="city">Of France.</div><div class="city" style="display:none">Of Japan.</div>',
    'Of Japan.',
  ],
  [
    'a hidden solution behind a hidden hint',
    '<p>What is 2 + 2?</p><div hidden>Use your fingers.</div><div class="last" hidden>It is 4.</div>',
    'It is 4.',
  ],
  [
    'what later tabs with names of their own show',
    '<div><button class="tablink">Paris</button></div><div class="city">Of France.</div><div class="city" style="display:none">Of Japan.</div>',
    'Of Japan.',
  ],
  [
    'the name of each tab above what it shows',
    '<div><label for="1">macOS</label><label for="2">npm</label></div><div><div><p>Press it.</p></div><div><p>Type it.</p></div></div>',
    '<p><b>macOS</b></p><p>Press it.</p><p><b>npm</b></p><p>Type it.</p>',
  ],
  [
    'the names of tabs also where their parts stand beside them, one with such a heading',
    '<ul role="tablist"><li>Boat</li><li>Bus</li></ul><div role="tabpanel"><p>At 9.</p><p>At 10.</p></div><div role="tabpanel"><h3>Bus</h3><p>At 11.</p></div>',
    '<p><b>Boat</b></p><p>At 9.</p><p>At 10.</p><h3>Bus</h3><p>At 11.</p>',
  ],
  [
    'the names of tabs above parts that begin alike',
    '<ul><li><a href="#a">Summer</a></li><li><a href="#b">Winter</a></li></ul><div><div id="a"><h3>Open</h3><p>9–19</p></div><div id="b"><h3>Open</h3><p>10–16</p></div></div>',
    '<p><b>Summer</b></p><h3>Open</h3><p>9–19</p></div><div id="b"><p><b>Winter</b></p><h3>Open</h3>',
  ],
  [
    'a list of contents above its chapters',
    '<ul><li><a href="#a">Row</a></li><li><a href="#b">Sail</a></li></ul><div><section id="a"><h2>1. Rowing</h2><p>Sit.</p></section><section id="b"><h2>2. Sailing</h2><p>Duck.</p></section></div>',
    'Row</a></li><li><a href="#b">Sail</a></li></ul><section id="a"><h2>1. Rowing</h2><p>Sit.</p>',
  ],
  [
    'the answers to a survey',
    '<h2>214 responses</h2><ul><li>Boat 40%</li><li>Bus 60%</li></ul>',
    'Bus 60%',
  ],
  [
    'a field for comments of its own',
    '<div class="field--name-field-comments">The sail is new.</div>',
    'The sail is new.',
  ],
  [
    'a chapter on what to take',
    '<section><h2>You may need</h2><ul><li><a href="/1">A saw</a></li></ul></section>',
    'A saw',
  ],
  [
    'a transparent picture, not the one for dark pages',
    '<picture><source srcset="/dark.svg"><img src="/light-transparent.svg"></picture>',
    'src="https://site.example/light-transparent.svg"',
  ],
  [
    'a short answer below a few words',
    '<div class="accordion__header"><span>Opening hours</span></div><div class="accordion__content" style="display:none"><p>9 to 5</p></div>',
    '9 to 5',
  ],
  [
    'a table with code in one of its cells',
    '<table><tr><th>Call</th><th>Use</th></tr><tr><td><div class="fragment"><div class="line">sail()</div></div></td><td>Leaves port.</td></tr></table>',
    '<pre>sail()\n</pre></td><td>Leaves port.</td>',
  ],
  [
    'what an answer to a remark says',
    `<ol class="comments"><li>${'A long remark on tides. '.repeat(60)}<ol class="comments"><li>Which moon?<ol class="comments"><li>The new one.</li></ol></li></ol></li></ol>`,
    'The new one.',
  ],
  [
    'a short answer whose place is called after the others',
    `<ol class="comments"><li class="comments_subtree"><div class="comment">${'A long remark on tides. '.repeat(60)}</div><ol class="comments"><li class="comments_subtree"><div class="comment"><a href="/ann">Ann</a> Which moon?</div></li></ol></li></ol>`,
    'Which moon?',
  ],
  [
    'chapters of a help page that begin with a verb',
    '<h3><button class="accordion-button" aria-expanded="false" aria-controls="x">Cancel your trip</button></h3><div id="x">Call us before noon, and we keep half.</div>',
    'Cancel your trip',
  ],
  [
    'a box for what the author has to tell',
    '<div class="et_pb_promo"><h2>Meeting</h2><div><p>Thursday, 14 May</p></div><a class="et_pb_promo_button" href="/agenda">Read the agenda here</a></div>',
    'Thursday, 14 May',
  ],
  [
    'a chapter whose heading leads to more',
    `<div class="row row-1 wide">${'<p>Some words of a page on boats, and more of them.</p>'.repeat(12)}</div><div class="row row-2 wide last"><h2><a href="/river">The river room</a></h2><p>It has sixty seats and a view of the weir.</p></div>`,
    'sixty seats',
  ],
  [
    'where a quotation of a forum ends',
    '<div class="quote">Is it high?</div>Not yet.',
    '<blockquote>Is it high?</blockquote><p>Not yet.</p>',
  ],
  [
    'the papers of a meeting',
    '<div class="related-files"><h4>Files</h4><ul><li><a href="/agenda.pdf">Agenda of the meeting</a></li></ul></div>',
    'Agenda of the meeting',
  ],
  [
    'the name of a person whom a page introduces',
    '<div class="person-desc"><div class="person-author"><span>Ann Lee</span></div><p>Keys on Saturdays.</p></div>',
    'Ann Lee',
  ],
  [
    'the names of tabs that have their roles and lead to their parts',
    '<ul role="tablist"><li><a href="#a">Paris</a></li><li><a href="#b">Tokyo</a></li></ul><div><div id="a">Of France.</div><div id="b">Of Japan.</div></div>',
    '<b>Tokyo</b></p><p>Of Japan.</p>',
  ],
  [
    'the names of tabs, also before a script gives them their roles',
    '<ul class="nav-tabs"><li><a href="#a">Paris</a></li><li><a href="#b">Tokyo</a></li></ul><div><div id="a">Of France.</div><div id="b">Of Japan.</div></div>',
    '<b>Tokyo</b></p><p>Of Japan.</p>',
  ],
  [
    'a table of tickets beside the text',
    '<aside><p>Adults £12</p><a href="/book">Book</a></aside>',
    'Adults £12',
  ],
  [
    'a picture in the margin',
    '<p>The rhinoceros.<span class="marginnote"><img src="rhino.png"></span></p>',
    'rhino.png',
  ],
  [
    'code that can be folded',
    '<div class="fragment"><div class="line">#if A</div><div class="foldopen"><div class="line">sail() {</div><div class="line">}</div></div></div>',
    '<pre>#if A\nsail() {\n}\n</pre>',
  ],
  [
    'a drawing that shows more than its label',
    '<table><tr><td><svg width="60" height="40" role="img" aria-label="Trend since 2010"><path d="M0 9h60"/></svg></td><td>Porto</td></tr></table>',
    'data:image/svg',
  ],
  [
    'a 0 beside which a box has its rank',
    '<ul><li data-value="2">Glass <span class="votes-count">0</span> votes</li></ul>',
    '>0</span> votes',
  ],
  [
    'pictures of steps that lead to their boxes',
    '<ol><li><a href="#a">Wheel <img src="w.jpg"></a></li><li><a href="#b">Tyre</a></li></ol><div><div id="a">Open it.</div><div id="b">Take it off.</div></div>',
    'w.jpg',
  ],
  [
    'the list that a sentence leads to',
    '<p>You may need one of these forms:</p><ul><li><a href="/1">A form</a></li><li><a href="/2">B</a></li></ul>',
    'A form',
  ],
])('a page keeps %s', (_, part, kept) => {
  // The nine sentences in front make 45 words of ordinary text, so that the part under test isn't
  // the whole article. The fragment is compared sign by sign: blanks, line breaks and the order of
  // attributes in the expected column all count.
  expect(read('', `<p>${'Some words of a page. '.repeat(9)}</p>${part}`).html).toContain(kept)
})

// Neighbouring elements that a sheet sets apart would run together as "Time35 minutesServes4" once
// styles are gone, so a blank must be added. It must not be added where the parts form one word,
// as in "12th", "Seaside" or "16:9er", nor before a raised number. A colon is not enough to
// decide: "re:Build" stays closed, while "Good to know:" gets its blank.
test.each([
  ['<b>Time</b><i>35 minutes</i><b>Serves</b><i>4</i>', 'Time 35 minutes Serves 4'],
  ['<b>Soup</b><i></i><i>£4</i>', 'Soup £4'],
  ['<b>Mill Lane 3</b><i>Harwick</i>', 'Mill Lane 3 Harwick'],
  ['<b>list.</b><i>Item</i>, <b>Type::</b><i>Item</i>', 'list.Item, Type::Item'],
  ['The <i>re:</i>Build. <b>Good to know:</b>It is.', 'The re:Build. Good to know: It is.'],
  ['<b>Salt 1g</b><i>Iron 2%</i>', 'Salt 1g Iron 2%'],
  [
    'Two kinds:\n<b>Salt\nLake</b>, <b>12\nSeas</b><i>ide</i>',
    'Two kinds:\nSalt\nLake, 12\nSeaside',
  ],
  ['<b>08:15</b><i>Bergen</i> <b>8:00 – 12:00</b><i>14:00</i>', '08:15 Bergen 8:00 – 12:00 14:00'],
  ['<b>9 AM</b><i>5 PM</i> <b>16:9</b><i>er</i>', '9 AM 5 PM 16:9er'],
  ['<b>1</b><i>2</i><i>th</i> <b>m</b><sup>2</sup> <b>water</b><sup>1</sup>', '12th m2 water1'],
])('what only the styles of a page part are words of their own: %s', (line, words) => {
  // The whole text must be equal, so one blank too many fails just as one that is missing.
  expect(read('', `<p>${line}</p>`).html.replace(/<.*?>/g, '')).toBe(words)
})

// Rows of a list, where a slash in the expected text marks the border between two of them. The
// neighbours matter: 05, 20 and 35 are three times of departure, yet 1, 2 and 3 in two like rows
// are the digits of one number. A count and its unit stay closed while the thing counted is set
// apart, as in "2g salt". Halves of a word, code such as print(x) and Korean endings must not be
// torn.
test.each([
  ['<li><b>2</b><i>8-ounce fillets</i></li>', '2 8-ounce fillets'],
  ['<li><i>05</i><i>20</i><i>35</i></li>', '05 20 35'],
  ['<li><p><b>2</b><i>8-ounce fillets</i></p></li>', '2 8-ounce fillets'],
  [
    '<li><i>Mo</i><i>9-17</i></li><li><i>Di</i><i>zu, auch im Mai</i></li>',
    'Mo 9-17/Di zu, auch im Mai',
  ],
  ['<li><i>Monday</i><i>closed</i></li><li><i>Rest</i><i>9-5</i></li>', 'Monday closed/Rest 9-5'],
  [
    '<li><i>lundi</i><i>9h–17h</i></li><li><i>mardi</i><i>fermé</i></li>',
    'lundi 9h–17h/mardi fermé',
  ],
  [
    '<li><i>Adults</i><i>£12</i></li><li><i>Under 5s</i><i>free</i></li>',
    'Adults £12/Under 5s free',
  ],
  ['<li><i>Way</i><i>12.4km</i></li><li><i>Level</i><i>easy</i></li>', 'Way 12.4km/Level easy'],
  ['<li><i>38%</i><i>growth</i></li><li><i>1.2M</i><i>users</i></li>', '38% growth/1.2M users'],
  ['<li><b>½</b><i>onion</i></li><li><b>2</b><i>g</i><i>salt</i></li>', '½ onion/2g salt'],
  [
    '<li><b>1</b>In May.<b>2</b>A day in June.<i><b>3</b><i>At sea.</i></i></li>',
    '1 In May. 2 A day in June.3 At sea.',
  ],
  ['<li><b>Note:</b>It is cold.</li><li><b>2.</b>Stir.</li>', 'Note: It is cold./2. Stir.'],
  ['<li><i>un</i><i>believable</i></li><li><b>At 19</b><i>84</i></li>', 'unbelievable/At 1984'],
  ['<li>In <b>Fig. 2</b>A and <b>3</b>A it is.</li>', 'In Fig. 2A and 3A it is.'],
  ['<li><b>S</b><i>pecific</i></li><li><b>T</b><i>imely</i></li>', 'Specific/Timely'],
  ['<li><i>1</i><i>2</i><i>3</i></li><li><i>4</i><i>5</i><i>6</i></li>', '123/456'],
  ['<li><i>parl</i><i>iamo</i></li><li><i>web</i><i>2.0</i></li>', 'parliamo/web 2.0'],
  ['<li><i>周末</i><i>休息</i></li><li><i>3</i><i>个鸡蛋</i></li>', '周末休息/3个鸡蛋'],
  ['<li><i>부산역</i><i>에는</i></li><li><i>2</i><i>개</i></li>', '부산역에는/2개'],
  ['<li><i>12,</i><i>99</i></li><li><i>ES</i><i>2020</i></li>', '12,99/ES2020'],
  ['<li><i>print</i><i>(x)</i></li><li><i>sum</i><i>(x, y)</i></li>', 'print(x)/sum(x, y)'],
  [
    '<li><i>2 cups</i><i>flour</i></li><li><i>500</i><i>g</i><i>rye</i></li>',
    '2 cups flour/500g rye',
  ],
])('facts that fill a row are words of their own, but not the parts of one: %s', (rows, words) => {
  const { html } = read('', `<p>It has some words.</p><ul>${rows}</ul>`)
  // Takes all from the first item to the last, turns the borders between items into slashes and
  // only then strips the tags. The other way round the borders would be gone before they could be
  // marked.
  expect(
    html
      .match(/<li>.*<\/li>/s)![0]
      .replace(/<\/li><li>/g, '/')
      .replace(/<.*?>/g, ''),
  ).toBe(words)
})

// Editors cut a sentence into spans at any place, even inside a word or a number. Here no blank
// may be added: Chinese and Thai have none, and "The", " com", "mittee met." brings its own. The
// rows have two or three parts, which is why they arrive as a rest parameter.
test.each([
  ['很多初学者最先遇到的是', '纸张和颜料', '的选择。'],
  ['พวกเขาไป', 'ตลาดน้ำ', 'ทุกวัน'],
  ['부산역', '에는 사람이 많았다.'],
  ['The', ' com', 'mittee met.'],
  ['un', 'believ', 'able'],
  ['20', '26'],
])('the parts that an editor makes of a sentence stay together: %s|%s', (...parts) => {
  // The paragraph is read twice over, so the same cuts occur in more than one place of the text
  // and still must not be taken for columns of facts.
  const line = `<p>${parts.map((it) => `<span>${it}</span>`).join('')}</p>`
  expect(read('', line + line).html.replace(/<.*?>/g, '')).toContain(parts.join(''))
})

// Letters often begin with a hidden line that only the inbox shows, followed by invisible signs
// that push the real text out of that preview. Neither is part of the letter.
test('a letter does not begin with its hidden line for the inbox', () => {
  const line = `<div style="display:none">Ferries are late, and there ${'is soup '.repeat(9)}</div>`
  // Entities that are blank or have no width. They are characters all the same, so a box with them
  // is not empty in the plain sense and has to be seen as filling.
  const filling = '<div style="display:none">&#847; &zwnj; &nbsp; &#8199; &shy; </div>'
  const { html } = read(
    '',
    `${line}${filling}<table><tr><td><p>The tide comes.</p></td></tr></table>`,
  )
  // Equality with a single paragraph also shows that the table around it, which serves the layout,
  // is gone.
  expect(html).toBe('<p>The tide comes.</p>')
})

// With the tags simply removed, the summary would say 109 cells and 21/2 g. Raised and lowered
// digits must therefore be written with the characters for them.
test('a summary has the numbers that a reader sees', () => {
  const { summary } = read(
    '',
    '<p>It has 10<sup>9</sup> cells and weighs 2<sup>1</sup>/<sub>2</sub> g.</p>',
  )
  expect(summary).toBe('It has 10⁹ cells and weighs 2¹/₂ g.')
})

// The readings repeat the word in another script, and the brackets around them are for browsers
// that can't set them above it. Both stay out of the summary and the count: 灯台, の and 下 make three
// words. The html keeps the readings, since a reader can show them.
test('small readings above characters are neither counted nor in the summary', () => {
  const ruby = '<ruby>灯台<rp>(</rp><rt>とうだい</rt><rp>)</rp></ruby>'
  const article = read('', `<p>${ruby}の下</p>`)
  expect(article).toMatchObject({ summary: '灯台の下', wordCount: 3 })
  expect(article.html).toContain('<rt>とうだい</rt>')
})

// The title of the page has the plain characters and the heading has them with readings, so the
// two only match when the readings are left out. RUBY marks the place where the test sets in the
// annotated word. One row has no title at all, and the headline must then be read from the
// heading, again without readings.
test.each([
  ['灯台の下', '<h1>RUBYの下</h1>'],
  ['灯台の下 | 港ニュース', '<h1><span>RUBYの下</span></h1>'],
  ['灯台の下 | 港ニュース', '<h1><a href="/">港ニュース</a></h1><h2>RUBYの下</h2>'],
  ['', '<h1>RUBYの下</h1>'],
])('a page called %j has its headline with readings above it once', (title, headings) => {
  const ruby = '<ruby>灯台<rp>(</rp><rt>とうだい</rt><rp>)</rp></ruby>'
  const text = `<p>${'船が来る。'.repeat(30)}</p>`
  const article = read(`<title>${title}</title>`, headings.replace('RUBY', ruby) + text)
  // The html must equal the prose exactly, so the heading that gave the title is not repeated, nor
  // are its readings left behind.
  expect(article).toMatchObject({ title: '灯台の下', html: text })
})

// The line with the author comes from its class, or is recognised because the head names the same
// person. A date and time in that line go with it. The summary and a count of 3 show that it was
// taken out before either was made.
test.each([
  ['', '<p class="byline">By Tomas Reed</p>'],
  ['', '<p class="byline">By Tomas Reed | Posted on March 1, 2024 10:50 AM</p>'],
  ['<meta name="author" content="Tomas Reed">', '<p>By <a href="/tomas">Tomas Reed</a></p>'],
])(
  'the author named above the text, with the head %j, is neither text nor summary',
  (head, line) => {
    const article = read(head, `${line}<p>The tide comes.</p>`)
    expect(article).toMatchObject({
      author: 'Tomas Reed',
      summary: 'The tide comes.',
      wordCount: 3,
    })
  },
)

// These lines begin or end like a byline but say more: the text goes on after a break or a dash,
// the name is the subject of a sentence, or a picture stands in the same paragraph. Dropping them
// would lose text.
test.each([
  'By Ann Lee<br> June 5, 2013<br> The tide comes.',
  'Ann Lee, June 5 – The tide comes.',
  'Ann Lee updated the map: the tide comes.',
  'Ann Lee, 1931-2024, knew when the tide comes.',
  '<img src="the tide comes.png">By Ann Lee, June 5, 2013',
])('a paragraph that names the author and goes on is kept: %s', (line) => {
  const head = '<meta name="author" content="Ann Lee">'
  // The last row has the words only in the address of its picture, where blanks are written as
  // %20, so both spellings are accepted. Case is ignored because one line begins with a capital.
  expect(read(head, `<p>${line}</p>`).html).toMatch(/the( |%20)tide( |%20)comes/i)
})

// Numbers and looks that only the sheet of a page makes have to be worked out and written into the
// html. The first row nests two counted lists, so the inner point is 1.1, which a plain list can't
// count, and the number becomes text. In the second the counter is not reset for the second list,
// which thus starts at 2. The countdown is reset to 4 and lowered by 1 before each point: 3, 2, 1,
// hence a reversed list that starts at 3.
test.each([
  [
    'numbers of clauses',
    'ol { counter-reset: item } li { counter-increment: item } li:before { content: counters(item, ".") " " }',
    '<ol><li>Rent<ol><li>It is due in May.</li></ol></li></ol>',
    '<ul data-qv-labelled="true"><li>1.1 It is due in May.</li></ul>',
  ],
  [
    'letters of clauses, which go on',
    'ol.first { counter-reset: n } li { counter-increment: n } .x > li:before { content: "(" counter(n, lower-latin) ") " }',
    '<ol class="x first"><li>Rent.</li></ol><p>And:</p><ol class="x"><li>Heat.</li></ol>',
    '<ol start="2" type="a"><li>Heat.</li></ol>',
  ],
  [
    'numbers of chapters',
    'h2::before { counter-increment: c; content: "§\\a0" counter(c, upper-roman) ". " }',
    '<h2>Rent</h2><p>It is due in May.</p><h2>Heat</h2><p>It is free.</p>',
    '<h2>§\u00a0II. Heat</h2>',
  ],
  [
    'what is struck out',
    '.c4 { text-decoration: line-through } a:hover { text-decoration: line-through }',
    '<p>It is <span class="c4">420</span> <a href="/x">450</a> a month.</p>',
    '<s>420</s></span> <a href="https://site.example/x">450</a>',
  ],
  [
    'rows that are struck out',
    '.off { text-decoration: line-through }',
    '<table><tr class="off"><td>9 May</td><td>Orchard</td></tr><tr><td>16 May</td><td>Quay</td></tr></table>',
    '<td><s>9 May</s></td><td><s>Orchard</s></td></tr><tr><td>16 May</td>',
  ],
  [
    'questions in bold letters, but not the look of its links',
    '.q, p a, blockquote p { font-weight: bold } .a { font: normal 1em Arial }',
    '<p class="q">Why? <span class="a">So.</span></p><blockquote><p><a href="/x">Oh</a></p></blockquote>',
    '<p><b>Why? </b><span>So.</span></p><blockquote><p><a href="https://site.example/x">Oh</a>',
  ],
  [
    'usual letters where nearly all are bold',
    'p { font-weight: 600 }',
    `<p>${'The tide comes. '.repeat(30)}</p>`,
    '<p>The tide comes.',
  ],
  [
    'lines of a poem, but not a large letter apart',
    'span { display: block } .cap { float: left } .row { display: flex }',
    '<p><span><span class="cap">R</span>ain</span> <span>Sea</span><br><span>Sand</span></p><p class="row"><span>Mon</span> <span>9-5</span></p>',
    '<p><span><span>R</span>ain</span><br> <span>Sea</span><br><span>Sand</span></p><p><span>Mon</span> <span>9-5</span></p>',
  ],
  [
    'lines that stand in its markup',
    '.poem { white-space: pre-line }',
    '<div class="poem">\nRain\nSea\n\nSand\n</div>',
    'Rain<br>Sea</p><p>Sand',
  ],
  [
    'parts of a fraction in their sentence, but the lines of a poem in its box',
    '.box { display: inline-block } .box span { display: block }',
    '<p>Take <span class="box"><span>1</span>/<span>2</span></span> or <span class="box"><span>3</span><span>4</span></span>, 2 € <span class="box"><span>each</span><span>week</span></span>.</p><p><span class="box"><span>Sea</span><span>Sand</span></span></p>',
    '<p>Take <span><span>1</span>/<span>2</span></span> or <span><span>3</span> <span>4</span></span>, 2 € <span><span>each</span> <span>week</span></span>.</p><p><span><span>Sea</span><br><span>Sand</span></span></p>',
  ],
  [
    'prices that only a rule inside another strikes out',
    '.price { &.old { text-decoration: line-through } @media print { text-decoration: line-through } }',
    '<p><i class="price old">$20</i> <i class="price">$15</i></p>',
    '<p><i><s>$20</s></i> <i>$15</i></p>',
  ],
  [
    'places of a countdown',
    'ol { counter-reset: rank 4 } li { counter-increment: rank -1 } li::before { content: counter(rank) }',
    '<ol><li>Swift</li><li>Heron</li><li>Goose</li></ol>',
    '<ol reversed start="3" type="1">',
  ],
  [
    'numbers of a list that goes on, as its markup says',
    'ol { counter-reset: n } li { counter-increment: n } li::before { content: counter(n) }',
    '<ol start="5"><li>Rent</li></ol><ul style="counter-reset: n 6"><li>Heat</li></ul>',
    '<ol type="1" start="5"><li>Rent</li></ol><ul data-qv-labelled="true"><li>7 Heat</li></ul>',
  ],
  [
    'notes without a number that nothing counts',
    'body { counter-reset: note } .note::before { content: counter(note) }',
    '<p class="note">It was red.</p>',
    '<p>It was red.</p>',
  ],
  [
    'look of the weightier rule, whichever comes first',
    '.todo .open { text-decoration: none } .todo i { text-decoration: line-through }',
    '<p class="todo"><i class="open">Rope</i> <i>Tar</i></p>',
    '<i>Rope</i> <i><s>Tar</s></i>',
  ],
  [
    'look that it has on a screen',
    'i { text-decoration: none }</style><style media="print">i { text-decoration: line-through }',
    '<p>It is <i>due</i>.</p>',
    '<p>It is <i>due</i>.</p>',
  ],
  [
    'ticks in a table',
    'td.yes:before { content: "\\2713" }',
    '<table><tr><td>Heat</td><td class="yes"></td></tr></table>',
    '<td>✓</td>',
  ],
])('of a page’s own sheet, its text keeps the %s', (_, sheet, text, expected) => {
  // The sheet is set between style tags, which the row with the rule for print uses to close the
  // first element and open another. A no-break blank may be written as an entity or as the
  // character; the replacement makes both compare equal.
  expect(read(`<style>${sheet}</style>`, text).html.replace(/&#160;/g, '\u00a0')).toContain(
    expected,
  )
})

// The first line marks its author by nested properties, the second by a class and has its day
// inside a link. Both stand in the header above the text.
test.each([
  '<p><time datetime="2024-03-01T10:00:00Z">1 March</time> <b itemprop="author"><i itemprop="name">Tomas Reed</i></b></p>',
  '<span class="byline">by Tomas Reed</span><a href="/1"><time datetime="2024-03-01">1 March</time></a>',
])('day and author are read from what stands above the text: %s', (line) => {
  const prose = '<p>The tide comes in over the flats.</p>'.repeat(30)
  // A later day in the running text competes with the one in the header and must lose. The thirty
  // paragraphs before it make clear that it is far below the top.
  const later = '<p>It was low on <time datetime="2023-05-06">a day in May</time>.</p>'
  const heading = `<header class="post-header"><h1>Tides</h1>${line}</header>`
  // Date.UTC counts months from 0, so 2 is March. The expected value is midnight of that day,
  // though the first line gives ten o'clock: the day is kept and the hour is dropped.
  expect(read('<title>Tides</title>', heading + prose + later)).toMatchObject({
    author: 'Tomas Reed',
    publishedDate: Date.UTC(2024, 2, 1),
  })
})

/**
 * A paragraph of 43 words. One of them may pass for a summary between headline and byline, two of
 * them count as text.
 */
const long = `<p>The tide ${'comes and '.repeat(20)}goes.</p>`
const byline = '<p class="byline">By Tomas Reed</p>'

// Shows how far below the headline a byline may stand. After one paragraph it still names the
// author, after two it doesn't and the author is empty. A name above the headline belongs to some
// other part of the site and must not win, and in the last row a link to a profile behind "by"
// counts although a note box follows.
test.each([
  ['a summary', `<h1>Tides</h1>${long}${byline}${long}`, 'Tomas Reed'],
  ['a summary, but not in the text', `<h1>Tides</h1>${long}${long}${byline}`, ''],
  [
    'what the site says first',
    `${long}<b class="author">Margaret</b>${long}<h1>Tides</h1>${byline}${long}`,
    'Tomas Reed',
  ],
  [
    'a note of theirs',
    `<div class="fic-header"><h1>Tides</h1>by <a href="/profile/1">Tomas</a></div><div class="author-note-portlet"><p class="author-note">Enjoy!</p></div>${long}`,
    'Tomas',
  ],
])('the author may be named below %s', (_, body, name) => {
  expect(read('', body).author).toBe(name)
})

// replace with a string changes only the first "and", so one time element stands in the first
// paragraph. It tells of an event in the sentence, and the page gives no other day, so the result
// is null and not a guess.
test('a day that the first paragraph tells of is not that of the text', () => {
  const line = long.replace('and', 'on <time datetime="2023-05-06">a day in May</time>')
  expect(read('', line + long).publishedDate).toBeNull()
})

// The day is the one on the clock of whoever wrote it. The second row says 23:10 five hours behind
// UTC, which is already the next day there, but the day as written counts. In the fourth, head and
// text name the same instant, 01:30 in UTC and 20:30 the evening before, and the local one wins.
// Days of a nested item or of a box at the side are not those of the article and give null.
test.each([
  ['<meta itemprop="datePublished" content="2024-03-01">', Date.UTC(2024, 2, 1)],
  ['<meta name="DC.date.issued" content="2024-03-01T23:10:00-05:00">', Date.UTC(2024, 2, 1)],
  ['<meta name="OriginalPublicationDate" content="2024/03/01 11:25:48">', Date.UTC(2024, 2, 1)],
  [
    '<meta property="article:published_time" content="2024-03-02T01:30:12+00:00"><time datetime="2024-03-01T20:30:12-05:00">March 1</time>',
    Date.UTC(2024, 2, 1),
  ],
  ['<i itemprop="review"><meta itemprop="datePublished" content="2024-03-01"></i>', null],
  ['<i itemprop="comment"><meta itemprop="datePublished" content="2024-03-01"></i>', null],
  ['<aside><meta itemprop="datePublished" content="2024-03-01"></aside>', null],
])('the day in %s is read as %j', (line, day) => {
  expect(read('', `${line}<p>The tide comes.</p>`).publishedDate).toBe(day)
})

// All five ways must end in the same two names with a comma between them. A surname that stands
// first is turned round, an empty piece behind the last semicolon adds nobody, and full names are
// preferred to initials when the head has both. In the last row the outer and the inner element
// share a class, and the address beside a name must not become part of it.
test.each([
  [
    '<meta name="citation_author" content="Lee, Ann"><meta name="citation_author" content="Bo Ray">',
    '',
  ],
  ['<meta name="citation_authors" content="Lee, Ann; Bo Ray; ">', ''],
  [
    '<meta name="citation_authors" content="A. Lee; B. Ray"><meta name="citation_author" content="Ann Lee"><meta name="citation_author" content="Bo Ray">',
    '',
  ],
  ['', '<p class="authors">Authors:<a href="/1">Ann Lee</a>, <a href="/2">Bo Ray</a></p>'],
  [
    '',
    '<div class="authorgroup"><div class="author"><h3 class="author">Ann Lee</h3><i>ann@sea.example</i></div><div class="author"><h3 class="author">Ray, Bo</h3></div></div>',
  ],
])('a paper has the names of all its authors, and its day: %s%s', (head, line) => {
  const day = '<meta name="citation_date" content="2024/03/01">'
  expect(read(head + day, `${line}<p>The tide comes.</p>`)).toMatchObject({
    author: 'Ann Lee, Bo Ray',
    publishedDate: Date.UTC(2024, 2, 1),
  })
})

// The attribute nearest to most of the text decides over the one of the whole page. A foreign word
// that is marked inside a sentence doesn't count for the sentence, so the third row stays English,
// and the second takes the language of its box and not that of the word in it.
test.each([
  ['<article lang="gl">Era unha noite fría.</article>', 'gl'],
  ['<p>Era:</p><div lang="gl">Era unha noite fría, e o <i lang="la">mare</i> chamaba.</div>', 'gl'],
  ['<p>It was a cold night, and the <i lang="la">mare</i> called.</p>', 'en'],
])('the language of %s is "%s" on an English page', (text, language) => {
  const page = `<html lang="en"><title>A</title><body><main>${text}</main></body></html>`
  expect(extractArticle(page, 'https://site.example/1')?.language).toBe(language)
})

// No attribute names a language here, so it has to be found from the words. The code has far more
// of them, nine lines of English remarks, and would outvote the one German sentence if it were
// counted.
test('the language of a text is that of its prose, however much code it has', () => {
  const code = `<pre>${'# Take the boat out of the harbour\n'.repeat(9)}</pre>`
  const { language } = read('', `<p>Das ist der Weg, den die Boote mit der Flut nehmen.</p>${code}`)
  expect(language).toBe('de')
})

// The name has the class of an author, but its article is a comment by its id. Since nobody else
// is named, the author stays empty.
test('who remarks on a text is not its author', () => {
  const remark = '<article id="comment-4"><b class="author">Margaret</b><p>Lovely!</p></article>'
  expect(read('', `<p>The tide comes.</p>${remark}`).author).toBe('')
})

/**
 * Short names for two properties of the structured data below, which lets the rows use shorthand
 * and keeps the expected day in one place.
 */
const datePublished = '2024-03-01'
const author = { '@type': 'Person', name: 'Tomas Reed' }

// The type may be one word or a list, the author an object or a list. In the graph the article
// refers to its author by an id only, and the person with that id comes later and behind an
// organization, so the reference has to be followed.
test.each([
  { '@type': 'Recipe', author, datePublished },
  { '@type': ['Recipe', 'NewsArticle'], author: [author], datePublished },
  {
    '@graph': [
      { '@type': 'Article', author: { '@id': '#tomas' }, datePublished },
      { '@type': 'Organization', name: 'Soups' },
      { ...author, '@id': '#tomas' },
    ],
  },
])('author and day are read from what the page says of itself: %j', (data) => {
  // A different name with the class of an author stands in the text. What the page says of itself
  // in its data must win over it.
  const body = '<p>Cut the leeks.</p><p class="author">Margaret</p>'
  const json = JSON.stringify({ '@context': 'https://schema.org', ...data })
  const head = `<title>Leek soup</title><script type="application/ld+json">${json}</script>`
  expect(read(head, body)).toMatchObject({
    author: 'Tomas Reed',
    publishedDate: Date.UTC(2024, 2, 1),
  })
})

// Pages that load an answer at a tap often have it in their structured data as well. It may be
// added below its question, but not where the page already shows an answer.
test('answers that the page makes when somebody asks stand below their questions', () => {
  const ask = (name: string, text: string) => ({
    '@type': 'Question',
    name,
    acceptedAnswer: { text },
  })
  // The four answers are html, html that is escaped once more, plain text the page has too, and
  // text the page has in other words. The first two must be added and read as html; the last two
  // must not double or replace what is there.
  const questions = [
    ask('Is there a ferry?', '<p>Yes, at <b>noon</b>.</p>'),
    ask('Can dogs come?', '&lt;p&gt;Only small ones.&lt;/p&gt;'),
    ask('Is it dry?', 'In summer.'),
    // The page has this answer in other words.
    ask('Is it far?', 'Not at all.'),
  ]
  const data = JSON.stringify({ '@type': 'FAQPage', mainEntity: questions })
  const { html } = read(
    '',
    `<p>Some words.</p><div><button aria-expanded="false"><span>Is there a ferry?</span><svg></svg></button></div>
     <h3><button>Can dogs come?</button></h3><h3>Is it dry?</h3><p>In summer.</p><h3>Is it far?</h3><p>An hour.</p><script type="application/ld+json">${data}</script>`,
  )
  // One word from each question and each answer in reading order. Because every match is
  // collected, the equal lists prove that an answer stands below its own question and that none is
  // there twice.
  const order = ['ferry', 'noon', 'dogs', 'small', 'dry', 'summer', 'far', 'hour']
  expect(html.match(new RegExp(order.join('|'), 'g'))).toEqual(order)
  // Escaped tags would mean that the second answer was taken as plain text, and "Not at all" that
  // the data was added although the page answers the question itself.
  expect(html).not.toMatch(/&lt;|Not at all/)
})

/**
 * Writes one tag for each value, with the same word as name and as property, so a row works
 * whichever of the two is read. Several values give several tags, as for two authors.
 */
const meta = (name: string, ...values: string[]) =>
  values.map((it) => `<meta name="${name}" property="${name}" content="${it}">`).join('')
/**
 * A title with a dash between blanks inside it. It must not be taken for a headline with the name
 * of a site behind it, because the heading has the whole of it.
 */
const RUNNING = 'What ten years of running taught me - and why I stopped'
/**
 * Two times 75 characters. The row that uses it cuts the headline in the data after 110, so the
 * longer title and heading have to win; trim removes the blank that the repetition leaves at the
 * end.
 */
const LONG = 'The keepers of the northern lights and their long letters home, read again '.repeat(2)

// biome-ignore format: a table
test.each([
  ['all who are named one by one', meta('author', 'Ann Lee', 'Bob Li'), '', { author: 'Ann Lee, Bob Li' }],
  ['its writers without blanks', '', '<div class="author">By<a>Ann Lee</a><a>Bob Li</a></div>', { author: 'Ann Lee, Bob Li' }],
  ['its writer where its head has only the paper', meta('author', 'paper.example'), '<p class="firma">Ann Lee</p>', { author: 'Ann Lee' }],
  ['its writer beside a script', '', `<p class="byline">By${' '.repeat(99)}Ann Lee<script>${'go();'.repeat(30)}</script></p>`, { author: 'Ann Lee' }],
  ['its writer in a line of any such name', '', '<div class="article-byline">Words by Ann Lee</div>', { author: 'Ann Lee' }],
  ['a firm that its site is called after', meta('author', 'Salt Works') + meta('og:site_name', 'Salt'), '<p class="author">admin</p>', { author: 'Salt Works' }],
  ['a species', meta('og:title', 'Sleep in &lt;em&gt;Vulpes vulpes&lt;/em&gt;'), '', { title: 'Sleep in Vulpes vulpes' }],
  ['an element', meta('og:title', 'Using &lt;b> well'), '', { title: 'Using <b> well' }],
  ['a headline with a hyphen', `<title>${RUNNING}</title>`, `<h1>${RUNNING}</h1>`, { title: RUNNING }],
  ['a headline that its data cuts short', `<title>${LONG}</title><script type="application/ld+json">{"@context":"https://schema.org","@type":"Article","headline":"${LONG.slice(0, 110)}"}</script>`, `<h1>${LONG}</h1>`, { title: LONG.trim() }],
])('a page names %s', (_, head, body, found) => {
  // found names just the fields its row is about, and the others are not compared. In the rows for
  // titles, a pair of tags around words is formatting and is dropped, while a lone <b> in "Using
  // <b> well" is what the title talks about and stays.
  expect(read(head, `${body}<p>Some words.</p>`)).toMatchObject(found)
})

// Points of a list are text and are counted, three words in each of the two, but they make no
// sentence that could stand as a summary, which is empty and not null.
test('a page of lists alone has no summary', () => {
  const article = read('<title>Tides</title>', '<ul><li>High at noon</li><li>Low at six</li></ul>')
  expect(article).toMatchObject({ title: 'Tides', summary: '', wordCount: 6 })
})

// A picture is not allowed in a head, so a parser closes the head there and the title lands in the
// body. It must still name the page, and must not appear as a line of the text.
test('a page is called by its title, also where a picture above it ended the head', () => {
  const article = read('<img src="a.png"><title>Tides</title>', '<p>Some words.</p>')
  expect(article.title).toBe('Tides')
  expect(article.html).not.toContain('Tides')
})

// A page that is built by scripts has its text only in its description. That is taken when the
// title has the form of a post, a name with an account in brackets. With the plain title in the
// last row the description is no more than a teaser, and the html stays empty.
test.each([
  ['Ann Lee (@ann@site.example)', '<p>High water &lt;3</p><p>Again.</p>'],
  ['Ann Lee (@ann) on Site', '<p>High water &lt;3</p><p>Again.</p>'],
  ['High water', ''],
])('a page without text has that of its head only if it is a post: %s', (title, html) => {
  // The blank line in the description parts two paragraphs, and the sign < must come out escaped
  // and not as the start of a tag.
  const head = `<meta property="og:type" content="article"><meta property="og:title" content="${title}"><meta property="og:description" content="High water &lt;3\n\nAgain.">`
  const page = `${head}<div id="app"></div><noscript>Please turn on scripts.</noscript>`
  expect(extractArticle(page, 'https://site.example/@ann/1')?.html).toBe(html)
})

// The script names the post "tides/12", which fits the address of the first page although that has
// a capital. Then the description is the post itself and replaces the lone link. At the address
// that ends in 13 the script shows some other post, so the description must not be used.
test('a post that a page shows by a script, and else has links only, is that of its head', () => {
  const page = `<meta property="og:title" content="Tides"><meta property="og:description" content="High water.\n\nAgain.">
    <a href="/get">Download</a><script src="https://site.example/w.js" data-post="tides/12"></script>`
  expect(extractArticle(page, 'https://site.example/Tides/12')?.html).toBe(
    '<p>High water.</p><p>Again.</p>',
  )
  expect(extractArticle(page, 'https://site.example/Tides/13')?.html).not.toContain('High water')
})

// Old scripts for coloured code read it from a text field or from a script element of a type of
// their own. In the field entities are decoded, in the script they are not and CDATA marks
// surround the code. Both must end as the same lines.
test.each([
  ['<textarea name="code" class="c">', 'if (a < b &amp;&amp; c)\n  go(<b>)</textarea>'],
  ['<script type="syntaxhighlighter">', '<![CDATA[\nif (a < b && c)\n  go(<b>)\n]]></script>'],
])('code that a script would colour is there: %s', (start, code) => {
  const { html } = read('', `<p>Run:</p>${start}${code}`)
  // Begins at the sign that closes the opening tag, so the pre element may have attributes. The
  // code must follow at once: the line break behind the CDATA mark is not part of it. Signs that
  // html reserves are escaped once.
  expect(html).toContain('>if (a &lt; b &amp;&amp; c)\n  go(&lt;b&gt;)</pre>')
})

// The drawn lines are hidden from screen readers, and the whole file stands in a read-only field
// of several lines. The field keeps line breaks and indents, which the boxes would not.
test('a file that is shown in a field of its own is there', () => {
  const lines = '<div aria-hidden="true"><div>if tide:</div><div>  sail()</div></div>'
  const field = '<textarea aria-readonly="true" aria-multiline="true">if tide:\n  sail()</textarea>'
  expect(read('', `<p>moon.py</p><div>${lines}${field}</div>`).html).toContain(
    '>if tide:\n  sail()</pre>',
  )
})

// Read-only fields hold what a reader should copy. A letter is worth keeping; code for a frame and
// a bare address merely show the page elsewhere.
test('a letter to copy is there, but not what would show the page on another site', () => {
  const fields = [
    'Dear Mr Holm,\n\nthe flat &amp; hall are cold.\n\nAda',
    '<iframe src="a">',
    'https://a.example',
  ]
  const { html } = read(
    '',
    fields.map((it) => `<p>Copy:</p><textarea readonly>${it}</textarea>`).join(''),
  )
  // Takes the html from the first quotation on and drops line breaks with the blanks before them.
  // The letter becomes three paragraphs at its blank lines, and the two other fields leave nothing
  // but the words "Copy:" above them.
  expect(html.match(/<blockquote>.*/s)?.[0].replace(/\s*\n/g, '')).toBe(
    '<blockquote><p>Dear Mr Holm,</p><p>the flat &amp; hall are cold.</p><p>Ada</p></blockquote><p>Copy:</p><p>Copy:</p>',
  )
})

// With 03/04 it is open which number is the day. British English puts it first and American
// English the month, so the same page gives day 3 or 4 depending on its region. A French page with
// an American region still counts as French, and without a region the one in the language itself
// decides.
test.each([
  ['en', 'en_GB', 3],
  ['en', 'en_US', 4],
  ['fr', 'en_US', 3],
  ['en-GB', '', 3],
])('of a page in %s and %s, 03/04/2026 is day %i', (language, region, day) => {
  const head = `<meta property="og:locale" content="${region}"><meta name="date" content="03/04/2026">`
  const page = `<html lang="${language}"><head>${head}</head><body><p>Some words.</p></body></html>`
  const { publishedDate } = extractArticle(page, 'https://site.example/posts/one')!
  // Reads the day in UTC, since the stored value is a moment in UTC and the local zone of the
  // machine could move it to a neighbouring day.
  expect(new Date(publishedDate!).getUTCDate()).toBe(day)
})

// A line break in the markup is an ordinary blank to a reader, so the summary has a blank in its
// place.
test('a summary does not show where the page breaks its lines', () => {
  expect(read('', '<p>Some\nwords.</p>').summary).toBe('Some words.')
})

/**
 * A tiny picture written into the page itself, as pages use it in src until a script loads the
 * real one. The tests below expect it to give way to the address that waits elsewhere.
 */
const DOT = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

// In every row the picture to be saved ends in /red?w=800, and the rest is what surrounds it:
// waiting addresses in attributes of many names, sets of sizes from which the larger is taken,
// previews, and copies for readers without scripts. Addresses with {width} are patterns for a
// script and can't be loaded. A tiny picture or a counter in the noscript element must not replace
// a picture that is already there.
test.each([
  '<img class="lazy" data-src="/red?w=800">',
  `<img src="${DOT}" data-lazy-src="/red?w=800">`,
  `<img src="data:image/svg+xml,%3Csvg/%3E" data-original="/red?w=800">`,
  '<img src="" data-lazy="/red?w=800">',
  `<img data-delayed-url="https://a.example/red?w=800" data-ghost-url="https://a.example/grey">`,
  `<img data-pin-media="/pin.jpg" nitro-lazy-src="/crop.jpg?of=/red?w=800" src="${DOT}">`,
  `<img src="${DOT}" data-srcset="/red?w=400 400w, /red?w=800 800w">`,
  '<i class="frame"></i><noscript><img src="/red?w=800"></noscript>',
  `<img src="${DOT}" data-id="1"><noscript><img src="/red?w=800"></noscript>`,
  `<noscript><img src="/red?w=800"></noscript><img class="lazyload" src="${DOT}" data-src="/red?w=800">`,
  `<noscript><img src="/red?w=800"></noscript><img src="${DOT}" data-src="/red?w=80">`,
  '<img src="/red?w=800" data-src="/red_{width}x.svg" data-widths="[180, 360]">',
  '<img class="lazyload" src="/red?w=800" data-src="/red_{width}x.jpg" data-srcset="/red_{width}x.jpg 2x">',
  '<img src="/red?w=800" data-original="false">',
  '<img src="/red-lqip.jpg" data-srcset="/red?w=400 400w, /red?w=800 800w">',
  '<img src="/red-lqip.jpg" data-srcset="/red?w=400 400w, /red?w=800 800w"><noscript><img src="/red?w=800"></noscript>',
  '<img src="/img/blank.gif"><noscript><img src="/red?w=800"></noscript>',
  '<img src="/loading.svg"><noscript><img src="/red?w=800"></noscript>',
  '<img src="/thumbs/red.jpg"><noscript><img src="/large/red?w=800"></noscript>',
  '<img src="/w_50,e_blur:100/red.jpg"><noscript><img src="/w_1200,f_auto/red?w=800"></noscript>',
  '<amp-img src="/red?w=800" width="600" height="400"></amp-img>',
  '<object data="/red?w=800" type="image/svg+xml">digraph { a }</object>',
  '<object data="/red.svg" type="image/svg+xml"><img src="/red?w=800"></object>',
  '<amp-img src="/red?w=800"><noscript><img src="/red?w=800"></noscript></amp-img>',
  '<img src="/red?w=800"><noscript><img src="https://a.example/pixel?id=1"></noscript>',
  '<img src="/red?w=800"><noscript><img src="/a" width="1" height="1"></noscript>',
  '<img src="/grey-placeholder.png"><img src="/red?w=800">',
  '<div><img src="/grey-placeholder.png"><img src="/red?w=800"><span>Ann Lee/Agency</span></div>',
  `<div><img aria-hidden="true" src="${DOT}"></div><div><img aria-hidden="true" src="${DOT}"><img data-src="/red?w=800"></div>`,
  '<progressive-image src="/red?w=800"></progressive-image>',
  `<img src="${DOT}" data-srcs="{&quot;https://a.example/1.jpg/red?w=800&quot;:{&quot;type&quot;:&quot;image/jpeg&quot;}}">`,
])('a picture that a page shows only by script is there: %s', (picture) => {
  const { html } = read('', `<p>Some words.</p><figure>${picture}</figure><p>More.</p>`)
  // An array with one entry: exactly one picture may be left, so neither placeholder nor second
  // copy survives. The pattern allows another host or folder before the name, as some rows have
  // one.
  expect(html.match(/<img[^>]*/g)).toEqual([
    expect.stringMatching(/ src="https:\/\/[^"]+\/red\?w=800"/),
  ])
})

// "blank" and "loading" at the start of a file name also begin names of real pictures. Each has a
// paragraph and a topic of its own here, and all three must stay.
test('pictures whose names sound like that of an empty one are there', () => {
  const pictures = ['blank-page.png', 'loading-dock.png'].map((it) => `<p><img src="/${it}"></p>`)
  const { html } = read('', `<p>Some words.</p>${pictures.join('')}<p><img src="/a.jpg"></p>`)
  expect(html.match(/<img/g)).toHaveLength(3)
})

// The text itself says what is wanted: a caret stands before the numbers that should be raised,
// those glued to a word or figure and the ones that follow them after a comma. Numbers after
// "pages", "Figs" or a section sign, in brackets or in a verse are read as part of the sentence,
// although they are links to notes as well.
test('the numbers of notes are raised where only a sheet would do it', () => {
  const text =
    'In 1961^1 it cost 40,^2,3 see pages 3–4. It was so [1,2–3], as Figs 1–3 (see 4,1) show in Art.1, §2 and Gen 1:3.'
  // Turns every digit from 1 to 4 that stands alone, behind a blank or one of the listed signs,
  // into a link to the note of that number. The digits of 1961 and 40 are left, because another
  // digit follows or none of these signs precedes.
  const links = text.replace(/(?<=[\^,–.§:] ?| |\[)[1-4](?=[\W])/g, '<a href="#n$&">$&</a>')
  const notes = [1, 2, 3, 4].map((it) => `<p id="n${it}">A note.</p>`).join('')
  // The carets are taken out before the page is read, so nothing in the source tells a raised
  // number from the others. They come back only in the expected text, as sup elements.
  const { html } = read('', `<p>${links.replaceAll('^', '')}</p>${notes}`)
  expect(html.replace(/<\/?a[^>]*>/g, '')).toContain(
    text.replace('^1', '<sup>1</sup>').replace('^2,3', '<sup>2</sup>,<sup>3</sup>'),
  )
})

// Words for screen readers are dropped where they only explain what the eye sees, but kept where a
// drawing would otherwise be the sole sign of the meaning.
test('words for screen readers alone are not in the sentence, but those for a drawing', () => {
  // Wraps words in a class that hides them from the eye. The class differs between sites, so the
  // calls below use three of them.
  const unseen = (words: string, name = 'sr-only') => `<span class="${name}">${words}</span>`
  const { html } = read(
    '',
    `<p>See <a href="/r">the report${unseen(' (opens in a new tab)', 'screen-reader-text')}</a>.<sup><a href="#n">${unseen('Footnote ', 'u-visually-hidden')}1</a></sup> It costs 19${unseen('.')}<sup>99</sup>.</p>
    <ul><li><svg></svg>${unseen('Not included:')} towels</li><li>${unseen('Included')}</li></ul><p id="n">A note.</p>`,
  )
  // "(opens in a new tab)" and "Footnote" must be gone. The hidden point in the price must stay,
  // or 19 with a small 99 behind it would read as 1999.
  expect(html).toMatch(/report<\/a>\.<sup><a[^>]*>1<.* 19(<span>)?\./)
  // The first point has a drawing beside its hidden words and the second has nothing else, so here
  // the hidden words are the content.
  expect(html).toMatch(/Not included:.*Included/)

  // The word "hours" is there twice, once for each kind of reader: hidden from the eye in one span
  // and hidden from screen readers in the other. One of them has to stay and the other has to go.
  const time = `<span>2${unseen(' hours')}</span> <span aria-hidden="true">hours</span>`
  expect(read('', `<p>Cook Time ${time}, or more.</p>`).html.replace(/<.*?>/g, '')).toMatch(
    /^Cook Time 2 hours\s*, or more\.$/,
  )
})

// Shops write all badges into each price and let the sheet show the one that fits the state of the
// box.
test('what a shop shows only once it is true is not said of each thing', () => {
  const badge = (name: string) => `<span class="badge price__badge-${name}">${name}</span>`
  // Both badges are in the markup whatever the state is. Only the class of the box around them,
  // here price--sold-out, says which of them is true.
  const price = (state: string) =>
    `<div class="price ${state}"><p>£30</p>${badge('sale')}${badge('sold-out')}</div>`
  const words = '<p>A scarf of wool from the isles.</p>'
  // Without a state neither badge may be said. With it, the next check wants the matching badge to
  // be there.
  expect(read('', words + price('')).html).not.toMatch(/sale|sold/)
  expect(read('', words + price('price--sold-out')).html).toContain('sold-out')
  // The same holds for a headline: a word that is hidden until the thing is reserved must not
  // become part of the title.
  const title = '<span class="is-hidden">Reserved • </span>A scarf'
  expect(read('', `<h1>${title}</h1>${words}`).title).toBe('A scarf')
})

// The words in the last column are what remains between two fixed sentences, and they are empty
// where the whole part has to go. Names of drawn signs are words in the markup, such as
// location_on, that a font turns into pictures: most of them vanish, but a check in a cell of a
// table is the content of that cell and becomes ✓.
test.each([
  [
    'a box that one can skip',
    '<div><a href="#n">skip past newsletter promotion</a><aside><p>Sign up to The Long Read, which has great stories from all over the world.</p></aside><p id="n">after newsletter promotion</p></div>',
    '',
  ],
  [
    'the lines around a post that one can skip',
    '<a href="#p">Skip post by Ann and continue reading</a><p>Low tide.</p><p id="p">End of post by Ann</p>',
    'Low tide.',
  ],
  [
    'switches of a caption, and its second credit',
    '<div><div><p>A bell. <b class="credit">Jo Ray</b><b class="hide-caption">hide caption</b></p><b class="toggle-caption">toggle caption</b></div><b class="credit">Jo Ray</b></div>',
    'A bell. Jo Ray',
  ],
  [
    'what shows a recording elsewhere',
    '<ul><li><button>Embed</button><b>Embed</b><code>&lt;iframe src="/1"></code></li><li>At noon</li></ul>',
    'At noon',
  ],
  [
    'names of drawn signs',
    '<p><i class="material-icons">location_on</i>Pier 2<i class="material-icons">chevron_right</i>Gate</p><table><tr><th>Dogs</th><td><span class="material-symbols-outlined">check</span></td></tr></table>',
    'Pier 2 GateDogs✓',
  ],
  ['signs of a font that only its site has', '<p><i class="sign">\ue039</i>Pier 2</p>', 'Pier 2'],
  [
    'what opens over the page',
    '<amp-lightbox layout="nodisplay" hidden><amp-img src="/red" width="600" height="400"></amp-img><p>Good</p><p>Rate this picture.</p></amp-lightbox>',
    '',
  ],
])('a text is without %s', (_, part, words) => {
  const [start, end] = ['Here are some words of the page.', 'Here are some more of them.']
  const { html } = read('', `<p>${start}</p>${part}<p>${end}</p>`)
  // The result is matched from its first sign to its last, so leftovers anywhere would show. Line
  // breaks and the blanks around them are removed first. The expected words become part of a
  // pattern and are read as one.
  expect(html.replace(/<.*?>/g, '').replace(/\s*\n\s*/g, '')).toMatch(
    new RegExp(`^${start}${words} *${end}$`),
  )
})

// The counterpart of the recording in the table above. There a button offers to embed something
// and its code goes; here a heading names a chapter and the code is what that chapter teaches, so
// it stays.
test('a manual keeps the code that embeds a map', () => {
  const code = '<code>&lt;iframe src="/map"></code>'
  const { html } = read(
    '',
    `<p>Some words.</p><h3>Embed</h3><div><button>Copy</button>${code}</div>`,
  )
  expect(html).toContain('iframe')
})

/**
 * One slide with a picture and a caption of the same number, which lets the test read the order
 * from the addresses of the pictures.
 */
const slide = (name: string, number: number) =>
  `<li class="${name}"><figure><img src="/${number}.jpg"><figcaption>No. ${number}</figcaption></figure></li>`

// To turn without end, a slider puts copies of its last slides before the first and of its first
// slides behind the last. In one row a class marks the copies. In the other nothing does, and a
// list of small pictures follows that repeats the first slide once more.
test.each([
  [
    'slick-slide',
    [slide('slick-slide slick-cloned', 2), slide('slick-slide slick-cloned', 3)],
    [slide('slick-slide slick-cloned', 1), slide('slick-slide slick-cloned', 2)],
  ],
  [
    'slide',
    [slide('slide', 3)],
    [slide('slide', 1), '</ul><ul class="thumbs"><li><img src="/1.jpg"></li>'],
  ],
])('slides that turn without end stand there once and in order: %s', (name, before, after) => {
  // For the second row this gives 3, 1, 2, 3, 1 and then the small picture of 1. Keeping the first
  // of each number would begin with 3, so the copy in front has to be known as one.
  const slides = [...before, ...[1, 2, 3].map((it) => slide(name, it)), ...after]
  const { html } = read('', `<p>Some words.</p><ul>${slides.join('')}</ul><p>More words.</p>`)
  expect(html.match(/\d(?=\.jpg)/g)).toEqual(['1', '2', '3'])
})

// The caption stands in attributes. The one with a credit beside it is preferred to that of the
// picture, its escaped tags are dropped, and the credit is added behind it. A figure that has a
// visible caption keeps just that, and its attributes are not used.
test('what a photo shows is there where the page has it only for its sheet', () => {
  const photo = (caption: string) =>
    `<figure><img src="a.png" data-caption="Ebb"><div data-c-caption="&lt;b>Low&lt;/b> tide" data-c-credit="Ann Lee"></div>${caption}</figure>`
  const { html } = read('', photo('') + photo('<figcaption>Spring tide</figcaption>'))
  expect(html.match(/(?<=<figcaption>)[^<]*/g)).toEqual(['Low tide Ann Lee', 'Spring tide'])
})

/**
 * A picture that waits for a script, and below it the form for readers without scripts. The rows
 * combine the two to ask which of them belong together.
 */
const late = (name: string) => `<img src="${DOT}" data-src="/${name}">`
const plain = (name: string) => `<noscript><img src="/${name}"></noscript>`

// A noscript picture may stand before or behind its late twin, in the same box or beside it, and
// the twin may be a smaller file such as a-80. It may also have no twin, and then the next late
// picture is a different one. Pairing by position alone would lose a picture in some rows, and not
// pairing at all would double one in others.
test.each([
  plain('a') + late('a-80') + plain('b') + late('b-80'),
  `${plain('a')}<div>${late('a')}</div>${plain('b')}<div>${late('b')}</div>`,
  `<i></i>${plain('a')}<figure>${late('b')}</figure>`,
  `<img src="/a">${plain('b')}${late('b')}`,
  `<div></div>${plain('a')}${late('b')}`,
  `<img src="/a">${plain('b')}`,
  `<figure>${late('a')}<figcaption>A</figcaption></figure>${plain('a')}${late('b')}`,
])('two late pictures are both there, once: %s', (pictures) => {
  const { html } = read('', `<p>Some words.</p><div>${pictures}</div><p>More.</p>`)
  // The match stops before the closing quote, and the lists must be equal: two pictures, a before
  // b, and a-80 or b-80 would not do.
  expect(html.match(/ src="[^"]+/g)).toEqual([
    ' src="https://site.example/a',
    ' src="https://site.example/b',
  ])
})

// A button may be a tool or hold words of the text. Its words stay as a term in a sentence, a
// heading, the head of a column or the question above an answer. They go when the button tells the
// reader to do something, as with copy, find or share. Such a verb alone doesn't settle it, since
// two rows keep "play" and "Copy" where the sentence needs the words.
test.each([
  ['<p>It crosses the <button class="term">tidal zone</button>, which falls dry.</p>', true],
  ['<h3><button aria-expanded="true">The tidal zone<svg></svg></button></h3><p>Dry.</p>', true],
  ['<table><tr><th><button>The tidal zone</button></th></tr><tr><td>Dry</td></tr></table>', true],
  ['<button aria-expanded="false">A tidal zone?</button><div><p>Dry.</p></div>', true],
  ['<button class="accordion">A tidal zone</button><div><p>Dry.</p></div>', true],
  ['<button><h3>The tidal zone</h3><div>Dry</div></button><div><p>Dry.</p></div>', true],
  ['<p>Mind the <button>play tidal zone</button> here.</p>', true],
  ['<p><button>Copy tidal zone</button> is a term.</p>', true],
  ['<ul><li>First the <button>tidal zone</button></li></ul>', true],
  ['<p>A <button>Copy the tidal zone</button></p>', false],
  ['<h3>Code <button>Link to tidal zone</button></h3><p>Dry.</p>', false],
  ['<p><button>Find a tidal zone</button></p>', false],
  ['<p><button>Share the tidal zone</button> with others</p>', false],
])('the words of the button in %s are kept: %s', (part, isKept) => {
  const { html } = read('', `<p>${'Some words. '.repeat(60)}</p>${part}<p>More words.</p>`)
  expect(html.includes('tidal zone')).toBe(isKept)
  // The little arrow in a heading that folds is part of the control, and goes even where the words
  // are kept.
  expect(html).not.toContain('svg')
})

// Three ways to tie an answer to its question: by id with a hidden box, by position with a box
// hidden from screen readers, and by position with a hiding style. A star stands for the name of
// the entry and a tilde for the answer.
test.each([
  '<h3><button aria-controls="*">Is * open?</button></h3><div id="*" hidden><p>~</p></div>',
  '<h3><button aria-expanded="false">Is * open</button></h3><div aria-hidden="true">~</div>',
  '<div class="header"><button aria-expanded="false"><span>Is * open</span><span>+</span></button></div><div style="display: none">~</div>',
])('the short answers that a page shows at a tap are kept with their questions: %s', (entry) => {
  // The star occurs several times in the first form, as id, as reference and in the question, so
  // all are replaced; the tilde is there once.
  const answer = (id: string, words: string) => entry.replaceAll('*', id).replace('~', words)
  const prose = `<p>${'Some words. '.repeat(60)}</p>`
  const faq = `<div class="accordion">${answer('one', 'Yes.')}${answer('two', 'Never.')}</div>`
  // Answers of a single word look like nothing worth keeping, and they are hidden as well. The
  // order shows that each is still below its own question, between two stretches of long prose.
  expect(read('', prose + faq + prose).html.match(/Is \w+ open|Yes|Never/g)).toEqual([
    'Is one open',
    'Yes',
    'Is two open',
    'Never',
  ])
})

// What stands in a noscript element can be a notice or a whole article. Forty paragraphs inside an
// article are the text; one sentence that asks for scripts is not, even when the page shows
// nothing else than "Loading…".
test.each([
  [`<article>${'<p>Some words by the sea.</p>'.repeat(40)}</article>`, true],
  ['<p>Some words by the sea can be read only with scripts.</p>', false],
])(
  'what stands for readers without scripts is the text if the page has no other',
  (text, isText) => {
    const page = `<title>Tides</title><div>Loading…</div><noscript>${text}</noscript>`
    // The second page may give null, so the empty object and the default stand in for it and the
    // check can still ask for the words.
    const { html = '' } = extractArticle(page, 'https://site.example/posts/one') ?? {}
    expect(html.includes('by the sea')).toBe(isText)
  },
)

// Names of counters occur inside harmless ones: pixel, gauge, track, beacon. An address alone must
// therefore not be a reason to drop the copy for readers without scripts, which is the sole real
// picture of its figure here.
test.each([
  '/media/google-pixel-9-front?w=1200',
  '/narrow-gauge-track',
  '/analytics/collect/beacon',
  'https://cdn.example/track/7?w=1200',
  'https://cdn.example/img/pixel.gif',
])('a picture is not taken for a visitor counter by its address: %s', (address) => {
  const picture = `<img src="${DOT}"><noscript><img src="${address}"></noscript>`
  // Looking for the address as the row writes it also fits the relative ones, because they are the
  // end of the full address that is saved.
  expect(read('', `<p>Some words.</p><figure>${picture}</figure>`).html).toContain(address)
})

// Drawings end in different ways. In a sentence an icon stays an inline svg of 20 by 20, while a
// chart, and a drawing that is the sign of a cell or of a point in a list, is written into the
// address of a picture.
test('a chart and the sign of a cell become pictures that show all of them, and an icon stays in its line', () => {
  // The bar of the chart takes its colour from this gradient by its id. A picture can't reach into
  // the page around it, so the definition has to travel along with the shapes.
  const fill = '<defs><linearGradient id="sea"><stop/></linearGradient></defs>'
  const bar = '<g><rect width="60" height="90" fill="url(#sea)"/><text y="99">March</text></g>'
  const { html } = read(
    '',
    `<p>Some words <svg viewBox="0 0 24 24" fill="none" stroke="currentColor"><g><path d="M4 4h9"/></g></svg></p>
    <figure><svg viewBox="0 0 400 200">${fill}${bar}</svg></figure>
    <table><tr><td>Bus</td><td><svg viewBox="0 0 24 24" stroke="red"><path d="M6 6h9"/></svg></td></tr></table>
    <ul><li><svg viewBox="0 0 24 24"><line x1="6" y1="6" x2="18" y2="18"/></svg> Towels</li><li><svg viewBox="0 0 600 300"><line x2="600"/><text>Sales</text></svg></li></ul>`,
  )
  expect(html).toMatch(
    /<svg height="20" width="20" viewBox="0 0 24 24" fill="none" stroke="currentColor">.*<path d="M4 4h9"/,
  )
  // The pictures come in the order of the page: the chart, the sign in the cell, the cross of the
  // first point and the chart in the second. Each is decoded so that its markup can be checked.
  const [chart, sign, cross, chartInList] = [
    ...html.matchAll(/<img src="data:image\/svg\+xml;base64,([^"]+)"/g),
  ].map(([, drawn]) => Buffer.from(drawn!, 'base64').toString())
  expect(chart).toMatch(/<linearGradient id="sea">.*<rect .*>March<\/text>/)
  // The lookaheads leave the order of the attributes open. The box for the view and the colour
  // must survive, and the sign has the width of an icon.
  expect(sign).toMatch(/^<svg (?=.*viewBox="0 0 24 24")(?=.*stroke="red")(?=.*width="20").*M6 6h9/)
  expect(cross).toContain('<line')
  // Standing in a list doesn't make a drawing an icon. This one has a view of 600 by 300, so it
  // must not be shrunk to 20.
  expect(chartInList).toMatch(/^<svg (?!.*width="20").*Sales/)
})

/**
 * A white stroke. On the coloured circle of its site it can be seen, on a white page it can't, and
 * the rows below turn on that difference.
 */
const TICK = '<path fill="#fff" d="M6 6h9"/>'
// When nothing lies below the white sign, its colour becomes that of the text. A path without a
// fill and the shape of a clip path paint nothing, so they don't count as ground. A circle that
// gets its colour from a class does, and then white stays, or the sign would sink into the circle.
test.each([
  [TICK, 'currentColor'],
  [
    `<path fill="none" d="M0 0h24"/><defs><clipPath><rect/></clipPath></defs>${TICK}`,
    'currentColor',
  ],
  [`<circle class="fill-emerald-500" r="10"/>${TICK}`, '#fff'],
])('a white sign in a table can be seen: %s', (shapes, colour) => {
  const { html } = read('', `<table><tr><td>Bus</td><td><svg>${shapes}</svg></td></tr></table>`)
  const [, drawn] = html.match(/base64,([^"]+)/)!
  expect(Buffer.from(drawn!, 'base64').toString()).toContain(`fill="${colour}" d="M6 6h9"`)
})

// The star marks where the text goes. A script outside head and body, or an early end of the page,
// must not make the reader stop or begin in the wrong place.
test.each([
  ['between head and body', '<html><head></head><script>x</script><body>*</body></html>'],
  ['before the page', '<script>x</script><html><head></head><body>*</body></html>'],
  ['of an end in the middle', '<html><head></head><body>*</body></html><p>More.</p></body></html>'],
])('a page with a tag %s is read whole', (_, page) => {
  const text = '<p>The tide takes what nobody holds.</p>'
  const { html } = extractArticle(page.replace('*', text), 'https://site.example/posts/one')!
  expect(html).toContain('nobody holds')
  // Just the third page has the second paragraph, behind the first end of the body, and there it
  // must be read too. The others compare false with false.
  expect(html.includes('More.')).toBe(page.includes('More.'))
})

/**
 * These builders write formulas as MathJax and KaTeX leave them in a page, without the source. A
 * group of a drawing says what kind of node it is and, by its place, where it stands: the second
 * number is its height.
 */
const draw = (kind: string, inside: string, place = '0,0') =>
  `<g data-mml-node="${kind}" transform="translate(${place})">${inside}</g>`
/**
 * A drawn character. Its code is the hexadecimal number of the character, so 33 comes out as 3 and
 * 221A as the sign of a root in the rows below.
 */
const sign = (kind: string, code: string, place?: string) =>
  draw(kind, `<use data-c="${code}"></use>`, place)
const drawing = (inside: string, attributes = '') =>
  `<mjx-container jax="SVG"${attributes}><svg viewBox="0 -833 1008 844">${draw('math', inside)}</svg></mjx-container>`
const X = sign('mi', '1D465')
/**
 * The root sign and the line in the next constant are shapes of the drawing. The expected MathML
 * has no element for them, since msqrt, mroot and mfrac already mean them.
 */
const ROOT = sign('mo', '221A', '0,100')
const RULE = '<rect width="500" height="60"></rect>'
/**
 * The shared target of many rows, x to the third. It also serves as input where a page has MathML
 * of its own.
 */
const CUBE = '<msup><mi>x</mi><mn>3</mn></msup>'
/**
 * The other output of MathJax, built from html elements and hidden from screen readers.
 */
const asHtml = (inside: string) =>
  `<mjx-container jax="CHTML"><mjx-math aria-hidden="true">${inside}</mjx-math></mjx-container>`
/**
 * The element is empty and the character can only be learned from its class, since a sheet paints
 * it. In the last part of the name, 1D456 leads to i here and 32 to 2.
 */
const I = '<mjx-mi><mjx-c class="mjx-c1D456 TEX-I"></mjx-c></mjx-mi>'
const TWO = '<mjx-mn><mjx-c class="mjx-c32"></mjx-c></mjx-mn>'
const span = (name: string, inside = '') => `<span class="${name}">${inside}</span>`
/**
 * The output of KaTeX without its MathML. Just spans are left, and what they mean has to be found
 * from their classes and heights.
 */
const piled = (inside: string) =>
  span('katex', `<span class="katex-html" aria-hidden="true">${inside}</span>`)
/**
 * Stacks rows by their distance from the top: the first gets -2em, the second -3em, so a later row
 * stands higher. That is why the fraction a/b is written as b, line, a, and why the lower index
 * comes before the upper one.
 */
const pile = (...rows: string[]) => {
  const written = rows.map((it, at) => `<span style="top:-${at + 2}em">${it}</span>`)
  return span('vlist-t vlist-t2', span('vlist', written.join('')))
}
const A = span('mathnormal', 'a')
const B = span('mathnormal', 'b')
/**
 * A drawing together with its MathML in a frame. The row that uses it adds the source in a script
 * with the same id, and the formula must still come out once.
 */
const FRAME = `<span id="MathJax-Element-1-Frame"><svg><path d="M4 4h9"></path></svg><math>${CUBE}</math></span>`

// Input, a part of the MathML it must give, and how the summary says it. Source order and meaning
// can differ: in the drawn msubsup the 2 comes first at height 363 and the i second at -247, while
// MathML wants the base, then the lower, then the upper sign. In the html output the script
// likewise holds the upper one first.
test.each([
  [drawing(draw('msup', X + sign('mn', '33', '605,363'))), CUBE, 'x³'],
  // Beside a picture of it.
  [
    `<span class="mwe-math-element"><span style="display: none"><math>${CUBE}</math></span><img src="/x3"></span>`,
    CUBE,
    'x³',
  ],
  [
    drawing(draw('msubsup', X + sign('mn', '32', '605,363') + sign('mi', '1D456', '605,-247'))),
    '<msubsup><mi>x</mi><mi>i</mi><mn>2</mn></msubsup>',
    'xᵢ²',
  ],
  [
    drawing(draw('mfrac', draw('msqrt', `<g>${X}</g>${ROOT}${RULE}`) + X + RULE)),
    '<mfrac><msqrt><mi>x</mi></msqrt><mi>x</mi></mfrac>',
    '(√x)/x',
  ],
  [
    drawing(draw('mroot', `${ROOT}${sign('mn', '33')}<g>${X}</g>${RULE}`)),
    '<mroot><mi>x</mi><mn>3</mn></mroot>',
    '³√x',
  ],
  [
    drawing(
      `${draw('mtable', draw('mlabeledtr', draw('mtd', X)))}<g data-labels="true">${draw('mtd', sign('mtext', '31'))}</g>`,
      ' display="true"',
    ),
    '<math display="block"><mtable><mtr><mtd><mi>x</mi></mtd><mtd><mtext>1</mtext></mtd></mtr>',
    'x 1',
  ],
  [`${FRAME}<script type="math/tex" id="MathJax-Element-1">x^3</script>`, CUBE, 'x³'],
  ['<script type="math/tex">x^3</script>', CUBE, 'x³'],
  ['<script type="math/tex">% <![CDATA[\nx<3 %]]></script>', '<mo>&lt;</mo>', 'x<3'],
  [
    `<span class="latex-rendered" data-attrs='{"persistentExpression":"\\\\pi^3","id":"A"}'></span>`,
    '<msup><mi>π</mi><mn>3</mn></msup>',
    'π³',
  ],
  [
    asHtml(`<mjx-msubsup>${I}<mjx-script>${TWO}${I}</mjx-script></mjx-msubsup>`),
    '<msubsup><mi>i</mi><mi>i</mi><mn>2</mn></msubsup>',
    'iᵢ²',
  ],
  [
    asHtml(
      `<mjx-munderover><mjx-over>${TWO}</mjx-over><mjx-box><mjx-munder>${I}${I}</mjx-munder></mjx-box></mjx-munderover>`,
    ),
    '<munderover><mi>i</mi><mi>i</mi><mn>2</mn></munderover>',
    'iᵢ²',
  ],
  [
    asHtml(
      `<mjx-mroot><mjx-root>${TWO}</mjx-root><mjx-sqrt><mjx-surd><mjx-mo>√</mjx-mo></mjx-surd>${I}</mjx-sqrt></mjx-mroot>`,
    ),
    '<mroot><mi>i</mi><mn>2</mn></mroot>',
    '²√i',
  ],
  [piled(span('mord', A + span('msupsub', pile(B, A)))), '<msubsup>', 'a_bᵃ'],
  [piled(span('mfrac', pile(B, span('frac-line'), A))), '<mfrac><mrow><mi>a</mi>', 'a/b'],
  [piled(span('mop', pile(span('sizing', B), A, span('sizing', A)))), '<munderover>', 'a_bᵃ'],
  [piled(span('sqrt', span('root', pile(B)) + pile(A))), '<mroot><mrow><mi>a</mi>', 'ᵇ√a'],
  [
    piled(span('mtable', span('col-align-c', pile(A, B)) + span('col-align-c', pile(B, A)))),
    '<mtable><mtr><mtd><mi>a</mi></mtd><mtd><mi>b</mi></mtd></mtr>',
    'a b; b a',
  ],
  [piled(`${A}${span('mrel', `${span('mrel', '\ue020')}${span('mrel', '=')}`)}${B}`), '≠', 'a≠b'],
  [`<mml:math>${CUBE.replace(/<\/?/g, '$&mml:')}</mml:math>`, CUBE, 'x³'],
  [`<math>${CUBE}<annotation>x^3</annotation></math>`, CUBE, 'x³'],
])('a formula that a site draws is shown and said: %s', (formula, shown, said) => {
  const { html, summary } = read('', `<p>Here ${formula} grows.</p>`)
  expect(html).toContain(shown)
  // No drawing may be left beside the MathML, or the formula would be shown twice.
  expect(html).not.toContain('<svg')
  expect(summary).toBe(`Here ${said} grows.`)
})

// The page itself has only a line above the frame, and the letter is written into the attribute of
// the frame. Being by far the longer text, it has to be read as the article. The attribute is set
// in single quotes, which the letter doesn't contain.
test('a letter that its archive shows in a frame is the text', () => {
  const letter = `<html><body><p>${'The tide comes. '.repeat(40)}</p></body></html>`
  const { html } = read('', `<p>View as a page</p><iframe srcdoc='${letter}'></iframe>`)
  expect(html).toContain('The tide comes.')
})

/**
 * The sign that a page has its formulas set by a script. With it, marks such as \( and \) begin a
 * formula; without it, the same marks are ordinary text and stay as they are, as the rows below
 * show.
 */
const TYPESETTER = '<script src="/lib/MathJax.js"></script>'
/**
 * Here the settings of the page also name a single dollar as a mark. That has to be declared,
 * since dollars are prices elsewhere.
 */
const DOLLARS = `<script src="/katex.js"></script><script>render({ delimiters: [{ left: '$', right: '$' }] })</script>`

// Head, source and what the summary must say. Code stays code even on a page with a typesetter,
// and a formula that can't be read is left as written. Where single dollars count, "$5 and $6" are
// still prices and $n$ is a formula. Commands defined in one formula or in the settings are known
// to those after it. Numbered lines are counted, so a label on the second line makes a reference
// say (2), also when the reference comes first; one to an unknown label stays.
test.each([
  ['', '<span class="math notranslate">\\(x^3\\)</span>', 'x³'],
  ['', '<span class="math inline">x^3</span>', 'x³'],
  ['', '<math-renderer>$x^3$</math-renderer>', 'x³'],
  ['', '<span class="math"><i>x</i>_3</span>', 'x_3'],
  ['', '\\(x^3\\)', '\\(x^3\\)'],
  ['', '<span class="ztext-math" data-tex="x^3\\\\">x^3</span> or <d-math>x</d-math>', 'x³ or x'],
  ['', '<b id="task-statement"><var>x^3</var></b>', 'x³'],
  [
    TYPESETTER,
    '<b class="ttypography">$$$x^3$$$ or $$$$$$y &lt; 3$$$$$$</b> or $$$y_3$$$',
    'x³ or y<3 or $$$y_3$$$',
  ],
  [TYPESETTER, '\\(x^3\\) and \\[y &lt; 3\\]', 'x³ and y<3'],
  [
    TYPESETTER,
    '$$x^3$$ and \\begin{eqnarray}a &amp; = &amp;<br>b\\end{eqnarray}<br>so',
    'x³ and a = b so',
  ],
  [TYPESETTER, '<code>\\(x^3\\)</code> and <span>$x$</span>', '\\(x^3\\) and x'],
  ['', '<embed-katex><eq class="zenn-katex">x^3</eq></embed-katex>', 'x³'],
  // Other marks, a restaurant's prices, and what cannot be read.
  [TYPESETTER, '$x^3$ $$ · Italian $$ \\(\\x y\\)', '$x^3$ $$ · Italian $$ \\(\\x y\\)'],
  [DOLLARS, 'for $5 and $6, $n$ or $x^3$', 'for $5 and $6, n or x³'],
  [DOLLARS, 'from $5 to 6$ (or $x_1$), $5/month', 'from $5 to 6$ (or x₁), $5/month'],
  [DOLLARS, '$\\newcommand{\\cube}[1]{#1^3}$ $\\cube x$', 'x³'],
  // One is known already, one can't be read, and one may be given a word less.
  [
    TYPESETTER,
    '\\(\\newcommand{\\R}{\\mathbb R} \\newcommand{\\z}[x]{} \\DeclareMathOperator{\\Var}{Var} \\newcommand\\p[2][p]{#1#2}\\) \\(\\R\\), \\(\\p3\\), \\(\\Var x\\)',
    'ℝ, p3, Var\u2061 x',
  ],
  [
    `${TYPESETTER}<script>MathJax = { tex: { macros: { sea: '\\\\pi', cube: ["{#1^3}", 1] } } }</script>`,
    '\\(\\cube\\sea\\)',
    'π³',
  ],
  [
    `${TYPESETTER}<script>MathJax.Hub.Config({ TeX: { equationNumbers: { autoNumber: "AMS" } } })</script>`,
    '$$\\begin{equation}x\\end{equation}$$',
    'x (1)',
  ],
  [
    TYPESETTER,
    'as \\eqref{b} says, $$\\begin{align}x\\\\y\\label{b}\\end{align}$$ and \\eqref{c}',
    'as (2) says, x (1); y (2) and \\eqref{c}',
  ],
])('a formula that a site leaves to its script is drawn: %s%s', (head, source, said) => {
  // The fixed words on both sides show that a formula takes neither the blanks around it nor parts
  // of the sentence.
  expect(read(head, `<p>Here ${source} grows.</p>`).summary).toBe(`Here ${said} grows.`)
})

/**
 * A note as LaTeXML writes it into the middle of a sentence. Its mark is there three times, once
 * for the sentence and twice inside the content, so two of them have to be dropped when the note
 * is moved.
 */
const note = (mark: string, words: string) =>
  `<span class="ltx_note"><sup class="ltx_note_mark">${mark}</sup><span class="ltx_note_outer"><span class="ltx_note_content"><sup class="ltx_note_mark">${mark}</sup><span class="ltx_tag ltx_tag_note">${mark}</span>${words}</span></span></span>`
/**
 * A writer with a name and, beside it, remarks such as a school, which must not become part of the
 * name.
 */
const writer = (name: string, more: string) =>
  `<span class="ltx_creator"><span class="ltx_personname">${name}</span><span class="ltx_author_notes">${more}</span></span>`

// The reference is the same sentence with the command already written out as x^3. Comparing with
// it says two things at once: the formula is understood, and the box with the definitions has left
// no trace.
test('commands that a page defines in a hidden box are known to its formulas, and not shown', () => {
  const sources = '\\newcommand{\\cube}[1]{#1^3} \\newenvironment{sea}{a}{b}'
  const box = `<div style="display: none"><span>$$${sources}$$</span></div>`
  const text = `<p>Here \\(\\cube x\\) grows.</p>`
  const shown = read(TYPESETTER, text.replace('\\cube x', 'x^3')).html
  expect(read(TYPESETTER, box + text).html).toBe(shown)
  // Here the box stands outside the main element. The definitions must be collected from the whole
  // page, before the text is cut out of it.
  expect(read(TYPESETTER, `${box}<main>${text}</main>`).html).toBe(shown)
})

// Goes through a whole paper. The title element has a note glued to the headline, and the heading
// carries the same note with a mark.
test('a paper made from TeX has its writers by their names, and its notes behind their paragraphs', () => {
  // The second entry holds three names and an institute, parted by line breaks, an ampersand and a
  // comma. The author must list the names alone, while the text at the end keeps the line whole.
  const writers =
    writer('Ann Lee<sup>1</sup>', 'The Harbour School.') +
    writer('Bo Ray <br>Institute of Tides <br>&amp;Cy Fox<sup>2</sup>, Di Moe', '')
  const points = `<ul><li><span class="ltx_tag_item">•</span> <p>One point${note('3', 'Of many.')}.</p></li></ul>`
  const { title, author, summary, html } = read(
    '<title>High TidesPaid by the harbour.</title>',
    `<h1>High Tides${note('†', 'Paid by the harbour.')}</h1><div class="ltx_authors">${writers}</div>
    <p>The sea rises${note('1', 'By a hand.')} and falls${note('2', '')} again.</p>${points}`,
  )
  expect({ title, author, summary }).toEqual({
    title: 'High Tides',
    author: 'Ann Lee, Bo Ray, Cy Fox, Di Moe',
    summary: 'The sea rises and falls again.',
  })
  // One line for each paragraph, without tags. Blanks around the breaks and empty lines are
  // dropped in the next step, so the layout of the source doesn't matter.
  const lines = html.replace(/<\/p>/g, '\n').replace(/<[^>]+>/g, '')
  // The order is the point. A note follows the paragraph that has its mark, also inside a list;
  // the second note has no words, so its mark stays but no line is added; the note of the headline
  // and the lines on the writers come behind the text.
  expect(lines.split(/\s*\n\s*/).filter(Boolean)).toEqual([
    'The sea rises1 and falls2 again.',
    '1 By a hand.',
    'One point3.',
    '3 Of many.',
    '† Paid by the harbour.',
    'Ann Lee1',
    'The Harbour School.',
    'Bo Ray Institute of Tides &amp;Cy Fox2, Di Moe',
  ])
})

// Each line of code is a box whose own markup has line breaks and blanks around the code. Only the
// content counts, with the indent that the special span gives.
test('a paper made from TeX keeps the lines of its code and the marks of its lists', () => {
  const line = (number: number, code: string) =>
    `<div class="ltx_listingline">\n <span class="ltx_tag">${number}</span>\n ${code}\n</div>`
  const code =
    line(1, 'if tide:') + line(2, '<span class="ltx_lst_space">&#160;&#160;</span>sail()')
  // A list item with its mark in an element of its own. What a browser would count by itself need
  // not be the mark that the paper prints.
  const item = (mark: string, content: string) =>
    `<li><span class="ltx_tag ltx_tag_item">${mark}</span> <div>${content}</div></li>`
  const point = (mark: string, words: string) => item(mark, `<p>${words}</p>`)
  const { html } = read(
    '',
    `<p>${'Some words of a page. '.repeat(9)}</p>
    <div class="ltx_lstlisting"><div><a href="data:text/plain;base64,aWY=">⬇</a></div>${code}</div>
    <ol>${point('(a)', 'a boat')}${point('(b)', `a sea<ol>${point('3.', 'salt')}</ol>`)}${item('(c)', `<ol>${point('(i)', 'sand')}</ol>`)}</ol>`,
  )
  // The numbers of the lines are gone, and the two no-break blanks of the indent have become
  // ordinary ones, so the code can be copied and run.
  expect(html).toContain('<pre>if tide:\n  sail()\n</pre>')
  expect(html).not.toContain('⬇')
  // Marks such as (a) can't be made by a plain list, so they stay as text in a list that is
  // labelled. The mark "3." can, and becomes a start at 3. The last check is for a point that
  // holds nothing but another list: its own mark must not be lost.
  expect(html).toMatch(/<ul data-qv-labelled="true"><li>\s*<p><span>\(a\)<\/span> a boat<\/p>/)
  expect(html).toMatch(/<ol start="3"><li>\s*<p>salt/)
  expect(html.replace(/<[^>]*>|\s+/g, ' ')).toMatch(/\(c\) +\(i\) +sand/)
})

// The number of a side note is made by the sheet from an empty label, so it has to be counted: 1
// in the sentence and again before the note. The margin note has a sign instead of a number and
// gets none. Both notes follow the paragraph in their order, and the checkbox that opens them is
// gone.
test('notes that only styles put into the margin follow their paragraph, with the numbers that styles give them', () => {
  const toggle = '<input type="checkbox" class="margin-toggle">'
  const { html } = read(
    '',
    `<p>It comes twice.<label class="margin-toggle sidenote-number"></label>${toggle}<span class="sidenote">Or once.</span> It
    goes.<label class="margin-toggle">⊕</label>${toggle}<span class="marginnote">By 9 m<sup>2</sup>.</span></p>`,
  )
  expect(html.replace(/\s+/g, ' ')).toBe(
    '<p>It comes twice.<sup>1</sup> It goes.</p><p><sup>1</sup> Or once.</p><p>By 9 m<sup>2</sup>.</p>',
  )
})

// A percent sign marks where a note stands. In a list or a box the note can't simply go behind the
// whole element: it follows the words of its point but comes before an inner list or the next
// paragraph. Two notes in one sentence come in order below it.
test.each([
  ['<ul><li>Ebb%, then flood.</li><li>Calm%</li></ul>', 'Ebb1, then flood.|1 Low.|Calm2|2 Low.'],
  [
    '<ul><li>Ebb%, flood% and <b>calm</b>.<ul><li>Wind</li></ul></li></ul>',
    'Ebb1, flood2 and calm.|1 Low.|2 Low.|Wind',
  ],
  ['<blockquote>Ebb%, then flood.</blockquote>', 'Ebb1, then flood.|1 Low.'],
  ['<div>Ebb%, then flood.<p>Calm.</p></div>', 'Ebb1, then flood.|1 Low.|Calm.'],
])('notes in the margin of %s leave its lines whole', (text, lines) => {
  const note =
    '<label class="margin-toggle sidenote-number"></label><input type="checkbox" class="margin-toggle"><span class="sidenote">Low.</span>'
  const { html } = read('', text.replaceAll('%', note))
  // Puts a line break before each paragraph, list and item, then strips the tags. What is left
  // shows where the html begins a new block and where it doesn't.
  const words = html.replace(/<(?=p|ul|li)/g, '\n<').replace(/<[^>]+>/g, '')
  expect(
    words
      .split(/\s*\n\s*/)
      .filter(Boolean)
      .join('|'),
  ).toBe(lines)
})

// The translation may be written before or behind the word. In both cases it ends in brackets
// behind it, inside the sentence and before the full stop.
test.each([
  'cena<span class="tooltiptext">dinner</span>',
  '<span role="tooltip">dinner</span>cena',
])('a translation that a page shows at a touch stands behind its word: %s', (word) => {
  const { html } = read('', `<p>Ana cocina una <span class="tooltip">${word}</span>.</p>`)
  expect(html.replace(/<[^>]+>/g, '')).toBe('Ana cocina una cena (dinner).')
})

// Word and note share one box with the class of a note. Moving the whole box out would tear "every
// day" from its sentence, so only the inner part may go, and its star goes with it.
test('a note that stands in one box with its words leaves them in their sentence', () => {
  const words = '<button class="sidenote__button">every day</button>'
  const note =
    '<small class="sidenote__content"><i class="sidenote__content-sign">*</i>Or twice.</small>'
  const { html } = read(
    '',
    `<p>It comes <span class="sidenote">${words}${note}</span> and goes.</p>`,
  )
  const lines = html.replace(/<p/g, '\n<p').replace(/<[^>]+>/g, '')
  expect(lines.trim().split('\n')).toEqual(['It comes every day and goes.', '*Or twice.'])
})

// Two kinds of notes. The first has its full words beside the number. The second has just a
// shortened preview there and the full words in a table below the text, so the preview is dropped
// and not moved.
test('notes that a site shows where somebody touches their number stand in no sentence', () => {
  const one = '<sup><a>1</a></sup><span class="modern-footnotes-footnote__note">Or once.</span>'
  const two = '<a><sup>2</sup></a><span class="footnote_tooltip">By the mo… Go on</span>'
  const list =
    '<table><tr><td>2</td><td class="footnote_plugin_text">By the moon.</td></tr></table>'
  const { html } = read(
    '',
    `<p>It comes twice${one} and goes${two}.</p>${list}<ul><li>Ebb${one}, flood${one}.<ul><li>Calm</li></ul></li></ul>`,
  )
  const lines = html.replace(/<(?=p|ul|li|table)/g, '\n<').replace(/<[^>]+>/g, '')
  // A point with the same note twice keeps both, and both stand behind its words and before the
  // inner list. The row of the table reads "2By the moon." because its two cells meet once the
  // tags are gone.
  expect(lines.split(/\s*\n\s*/).filter(Boolean)).toEqual([
    'It comes twice1 and goes2.',
    '1 Or once.',
    '2By the moon.',
    'Ebb1, flood1.',
    '1 Or once.',
    '1 Or once.',
    'Calm',
  ])
})

// The script of such a graphic shows the drawing whose least width fits the screen. The page has
// both, so one must be chosen: the one that begins at 0 fits every screen.
test('a map that a newsroom has drawn in two sizes is saved in the smaller one', () => {
  const draw = (width: number) =>
    `<div class="g-artboard" data-min-width="${width}"><img src="${width}.png"><p>The pier</p></div>`
  const { html } = read('', `<p>Some words.</p><figure>${draw(600)}${draw(0)}</figure>`)
  expect(html.match(/\d+\.png/g)).toEqual(['0.png'])
})

// A graphic that can't be kept leaves a link that is called after its host, whether the address is
// in the source, in a waiting attribute or on an empty box for a script. Where the figure already
// has a quotation with a link to its content, a second one is not added.
test.each([
  [
    '<figure><iframe src="https://maps.example/1"></iframe><figcaption>Tides</figcaption></figure>',
    true,
  ],
  ['<div data-pym-src="https://maps.example/1"></div>', true],
  [
    '<iframe src="about:blank" data-lazy-src="https://maps.example/1" allowfullscreen></iframe>',
    true,
  ],
  [
    '<figure><blockquote><a href="/1">Tides</a></blockquote><iframe src="https://maps.example/1"></iframe></figure>',
    false,
  ],
])('a graphic of the newsroom itself leaves a link: %s', (frame, isLinked) => {
  const { html } = read('', `<p>Some words.</p>${frame}<p>More words.</p>`)
  expect(html.includes('<a href="https://maps.example/1">maps.example</a>')).toBe(isLinked)
})

// The two boxes have the same words, and their classes hide one on small screens and the other on
// large ones. A reader sees one of them, so one is saved.
test('what a site has once for phones and once for wide screens is saved once', () => {
  const steps =
    '<p>Bring the boat to the slipway, and let it down slowly until it floats on the water.</p>'
  const html = read(
    '',
    `<p>How to.</p><div class="hidden-xs">${steps}</div><div class="visible-xs">${steps}</div>`,
  )!.html
  expect(html.match(/slipway/g)).toHaveLength(1)
})

// Likeness and a class for a screen size are not enough to call something a copy. The boxes here
// differ in their picture or in one sign, or are hidden for the same screens and so are all shown
// together, as with the refrain. In each case the words must be there three times.
test.each([
  [
    'pictures with one caption',
    (n: number) =>
      `<div class="d-md-flex p${n}"><img src="${n}.jpg"><p>Installation view of “Slow Water” in the harbour gallery, Lisbon, 2026. Photo: Ann Lee</p></div>`,
  ],
  [
    'examples that differ by their signs',
    (n: number) =>
      `<div class="md:block c${n}"><pre>const boats = listBoats(harbour)${'.filter(isAfloat)'.repeat(3)}${'!'.repeat(n)}</pre></div>`,
  ],
  [
    'a refrain',
    () =>
      '<div class="hidden-xs"><p>And the tide comes in, and the tide goes out, and nobody asks what the sea is about.</p></div>',
  ],
])('stays each time that it stands in the text: %s', (_, write) => {
  const { html } = read('', `<p>Some words.</p>${[1, 2, 3].map(write).join('<p>Next.</p>')}`)!
  expect(html.match(/Slow Water|const boats|what the sea/g)).toHaveLength(3)
})

// The outer box has the same words as the inner one because it contains it. Taking one for a copy
// of the other would remove the text from both.
test('a box and the one right inside it are no copies', () => {
  const text =
    '<p>Bring the boat to the slipway, and let it down slowly until it floats on the water by itself.</p>'
  const boxes = `<div class="d-none d-md-block"><div class="visible-md">${text}</div></div>`
  expect(read('', `<p>Some words.</p>${boxes}`)!.html).toContain('slipway')
})

// The copy for phones stands in the navigation, which is not part of the text. If the one in the
// main element were dropped as its double, the words would be lost altogether, so only copies that
// are saved may count.
test('what a site has beside its text for phones stays in the text for wide screens', () => {
  const about = `<p>${'We lend boats to everybody who can swim. '.repeat(3)}</p>`
  const { html } = read(
    '',
    `<nav><a href="/">Home</a><div class="visible-xs">${about}</div></nav>
    <main><h1>Boats</h1><p>${'The harbour has forty boats. '.repeat(20)}</p>
    <div class="hidden-xs">${about}</div></main>`,
  )!
  expect(html).toContain('who can swim')
})
