import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

/**
 * One paragraph five times over, so cases can cut it by its length: prose.length / 5 is exactly
 * one paragraph, prose.length / 2.5 exactly two. It has no link and none of the marker words, so
 * what a test counts comes from the parts around it.
 */
const prose =
  '<p>Whoever lives by the shore knows the tide without a clock, because the birds change their place and the boats begin to turn.</p>'.repeat(
    5,
  )
/**
 * Given no site, the addresses are "/1" and "/2" and so lead to pages of the same site; given
 * another one, the same two names lead away from it.
 */
const linksTo = (site: string) =>
  `<ul><li><a href="${site}/1">A tide table</a></li><li><a href="${site}/2">A chart</a></li></ul>`
const list = linksTo('')
/**
 * The same two boxes around whatever it gets, so neither a class nor the depth tells a paragraph
 * from a picture or a list.
 */
const block = (content: string) =>
  `<div class="block"><div class="rich-text">${content}</div></div>`

/**
 * Around the text stand a header of repeated words and a list of links, as on a real site. That
 * list says "menu" where the one in the text says "chart", so "A chart" in the result can't come
 * from the page's own links. If extractArticle gave nothing back, reading html would throw and
 * fail the test, too.
 */
const extract = (text: string) =>
  extractArticle(
    `<title>Tides</title><header><p>${'News of the sea. '.repeat(9)}</p></header><div>${list.replace('chart', 'menu')}</div><article>${text}</article>`,
    'https://site.example/posts/one',
  )!.html

// Boxes that look like the site's own by their tag, class, links or buttons, but belong to the
// text. The words to look for are often from the end of the box, so that half a box isn't enough.
// Several cases differ little from one in the next table: a list of links stays below "The best
// tools" and goes below "Read more".
test.each([
  ['a list with its heading', `<div><h2>The best tools</h2>${list}</div>`, 'A chart'],
  ['a list with its sentence', `<div><div><p>We use:</p>${list}</div></div>`, 'A chart'],
  ['a note', '<div class="note">See <a href="/a">the newer text on tides</a>.</div>', 'See'],
  [
    'pictures',
    '<div><figure><img src="a.png"></figure><figure><img src="b.png"></figure></div>',
    'b.png',
  ],
  [
    'pictures beside their words',
    `<table>${`<tr><td><img src="a.png"></td><td>A chart ${'of the harbour '.repeat(5)}</td></tr>`.repeat(2)}</table>`,
    'A chart',
  ],
  [
    'a slideshow',
    `<div class="media"><button>Previous</button>${'<figure><img src="a.png"></figure>'.repeat(2)}<button>Next</button></div>`,
    'a.png',
  ],
  [
    'pictures beside a button',
    `<div class="media">${'<figure><img src="a.png"><figcaption>A chart</figcaption></figure>'.repeat(2)}<button>Enlarge</button></div>`,
    'A chart',
  ],
  ['a price', '<div>A chart</div><div><b>$12</b><button>Book</button></div>', '$12'],
  [
    'a price in the foot of a card',
    '<div class="tariff__footer"><b>199 kr</b><a href="/order">Order</a></div>',
    '199 kr',
  ],
  [
    'what holds for a price',
    '<div class="price-table__footer"><a href="/order">Order</a><p>For 24 months</p></div>',
    'For 24 months',
  ],
  [
    'season tickets',
    '<div class="subscription"><h3>Adults</h3><p>805 kr</p><a href="/buy">Buy</a></div>',
    '805 kr',
  ],
  [
    'whom to call',
    '<div class="related-office"><h3>The harbour</h3><a href="tel:5550">555 0</a></div>',
    '555 0',
  ],
  [
    'a list whose heading could be of the site',
    '<div><h3>More about fees</h3><ul><li><a href="/1">A boat of two sails</a>: 570 kr</li><li><a href="/2">A net</a>: 650 kr</li></ul></div>',
    '650 kr',
  ],
  [
    'a list whose links stand before a few words',
    '<div><h3>Recommended</h3><ul><li><a href="/1">A lamp for the night</a>, with oil</li><li><a href="/2">A rope</a>, 20 m</li></ul></div>',
    '20 m',
  ],
  [
    'the rest of a line that dots stand for',
    '<p>Paid back<span>...</span><span style="display: none"> within 30 days.</span></p>',
    'within 30 days',
  ],
  [
    'answers of a site that calls them menus',
    '<div><div>Opening hours</div><nav><div><p>Monday to Friday, 7:15 to 16:45</p></div></nav></div>',
    '16:45',
  ],
  [
    'prices with the names of their columns',
    `<div><h3>Share prices</h3><table><tr><th>Boats</th><th>Price</th></tr><tr><td><a href="/1">A chart of the pier</a></td><td>9</td></tr></table></div>`,
    'A chart',
  ],
  ['for how many', '<div><button>−</button><b>17</b><button>+</button></div>', '17'],
  [
    'for how many in a field',
    '<div><button><i></i></button><input type="number" value="17"><button><i></i></button></div>',
    '17',
  ],
  ['a picture in a button', '<figure><button><img src="a.png"></button></figure>', 'a.png'],
  ['a heading beside a button', '<div><h2>A chart</h2><button>Copy link</button></div>', 'A chart'],
  [
    'an entry with a button of its own',
    '<ul><li><a href="/1">A chart</a><button>♡</button></li><li><a href="/2">A net</a><button>♡</button></li></ul>',
    'A chart',
  ],
  [
    'an entry with a button of its own, in a box',
    '<div><div><a href="https://shop.example/1"><div>A chart</div></a><button></button></div></div><div><div><a href="https://shop.example/2"><div>A net</div></a><button></button></div></div>',
    'A chart',
  ],
  [
    'whom to write to, beside a button',
    '<div><a href="mailto:ann@site.example">ann@site.example</a><button>Copy</button></div>',
    'ann@site.example',
  ],
  [
    'the name of a file',
    '<div class="code-header">A chart<button>Copy</button></div><pre>x = 1</pre>',
    'A chart',
  ],
  ['who is quoted', '<blockquote><p>High.</p><footer>A chart</footer></blockquote>', 'A chart'],
  ['who wrote a quotation', `<div class="quote">${prose}<b class="author">Ann</b></div>`, 'Ann'],
])('%s between paragraphs: kept', (_, box, words) => {
  // Prose stands on both sides, so the box is neither the beginning nor the end of the text; boxes
  // below it are tested further down.
  expect(extract(`${prose}${box}${prose}`)).toContain(words)
})

// Each box holds "A chart", as the test looks for nothing else: a new case without these words
// would pass whatever is done with it.
test.each([
  ['related articles', `<div class="related-articles"><h3>On the shore</h3>${list}</div>`],
  ['related articles without a name', `<div><h3>Read more</h3>${list}</div>`],
  ['ways to share', `<div class="share-bar">${list}</div>`],
  [
    'cards',
    '<div><a href="/1"><img src="a.png"><h3>A chart</h3></a><a href="/2">A storm</a></div>',
  ],
  [
    'an offer',
    '<div class="subscribe"><b>Subscribe</b> A chart for $1 <a href="/buy">Buy</a></div>',
  ],
  ['an advert', '<div class="advert">A chart for $1 <a href="/buy">Buy</a></div>'],
  [
    'links that do something, beside buttons',
    '<div><div><a href="/print/1">A chart</a><button>Save</button></div></div><div><div><a href="/print/2">A chart</a><button>Save</button></div></div>',
  ],
  [
    'what can be followed',
    '<ul><li><a href="/1">A chart</a><button>Follow</button></li><li><a href="/2">Tides</a><button>Follow</button></li></ul>',
  ],
  ['a menu', `<div><button>Sections</button>${list}</div>`],
  ['a form', `<div>Find a table: <form><input></form>${list}</div>`],
])('%s between paragraphs: left out', (_, box) => {
  expect(extract(`${prose}${box}${prose}`)).not.toContain('A chart')
})

// The heading "Read more" alone isn't enough to drop a box: links to another site keep it as a
// list of sources, links to the same site don't. The third address is on another host, but carries
// the page's own site in its query, as links for sharing do, and is treated like the site's own.
test.each([
  ['https://other.example', true],
  ['https://site.example', false],
  ['https://other.example/share?page=https%3A%2F%2Fsite.example', false],
])('a box below the text with links to %s is kept: %s', (site, isKept) => {
  const sources = `<div><h2>Read more</h2>${linksTo(site)}</div>`
  expect(extract(`${prose}${sources}`).includes('A chart')).toBe(isKept)
})

test('a text whose parts have a box each is kept whole and in order', () => {
  const parts = ['<h2>First</h2>', '<h2>Tools</h2>', list, '<img src="a.png">', '<h2>Last</h2>']
  // Each part gets a box after a box of prose, which makes eleven equal boxes in a row, six long
  // and five short. Choosing boxes by their length alone would lose the headings, the list and the
  // picture.
  const html = extract(parts.map((part) => block(prose) + block(part)).join('') + block(prose))
  expect(html.match(/First|Tools|A chart|a\.png|Last|menu/g)).toEqual([
    'First',
    'Tools',
    'A chart',
    'a.png',
    'Last',
  ])
})

/**
 * Gives the content three times, with each star replaced: "Side *" becomes "Side a", "Side b" and
 * "Side c".
 */
const inEach = (content: string) =>
  ['a', 'b', 'c'].map((name) => content.replaceAll('*', name)).join('')

// The same three pictures with captions as a list, as cells of a table with short and with long
// words, as definition lists and as figures. In each the caption stands after its picture, on
// which the expected order rests.
test.each([
  `<ul class="gallery">${inEach('<li><div><img src="*.png"></div><div>Side *</div></li>')}</ul>`,
  `<table><tr>${inEach('<td><img src="*.png"><br>Side *</td>')}</tr></table>`,
  `<table><tr>${inEach(`<td><img src="*.png"><br>Side * ${'of the harbour '.repeat(5)}</td>`)}</tr></table>`,
  `<div class="gallery">${inEach('<dl><dt><a href="/side-*/"><img src="*.png"></a></dt><dd>Side *</dd></dl>')}</div>`,
  `<div>${inEach('<figure><img src="*.png"><figcaption>Side *</figcaption></figure>')}</div>`,
])('a gallery is kept with its captions: %s', (gallery) => {
  // The gallery is tried between paragraphs, at the end, and in the last of three boxes with the
  // same classes. In the latter two places no later paragraph shows that the text goes on.
  const pages = [
    prose + gallery + prose,
    prose + gallery,
    block(prose) + block(prose) + block(gallery),
  ]
  // map also hands over the index and the array, which extract ignores as it has one parameter; a
  // second parameter there would receive the index here.
  for (const html of pages.map(extract)) {
    // Picture and caption must alternate, so captions gathered below all pictures would fail. The
    // link to "/side-a/" doesn't count, as the pattern wants a capital.
    expect(html.match(/[abc]\.png|Side [abc]/g)).toEqual([
      'a.png',
      'Side a',
      'b.png',
      'Side b',
      'c.png',
      'Side c',
    ])
    // The pattern closes the tag right after its name, so the element must be there without
    // attributes: the list with the class "gallery" comes out as a plain one.
    expect(html).toMatch(/<(ul|table|dl|figure)>/)
  }
})

const chapter = (attributes: string, title: string) =>
  `<section ${attributes}><h2>${title}</h2>${prose}</section>`

// Names such as "related-work", "social-media" or "comment" would fit boxes of the site, too. What
// they name here is a heading, a chapter, a term, code or a warning, so such a word must not
// decide by itself.
test.each([
  ['a heading of that id', '<h2 id="related-work">A chart</h2>'],
  ['a heading of that class', '<h3 class="header-anchor">A chart</h3>'],
  ['a chapter', `<section id="social-media"><h2>Social media</h2>${prose}<p>A chart</p></section>`],
  ['a term', '<dl><dt id="message.header">A chart</dt><dd><p>What it shows.</p></dd></dl>'],
  ['a remark in code', '<pre>x = 1 <span class="comment">A chart</span></pre>'],
  ['a warning', '<aside class="note"><p>A chart can be wrong.</p></aside>'],
])('%s is kept, whatever words name it', (_, part) => {
  expect(extract(`${prose}${part}${prose}`)).toContain('A chart')
})

// The first and the third case have the same note in the same element; they differ in whether the
// text has a link to it, and that decides. In the fourth, the note begins with a link back to
// "#t1" and is kept all the same.
test.each([
  ['<p>A chart</p>', 'aside', true],
  ['<a href="/1">A chart</a>', 'div', true],
  ['<p>A chart</p>', 'aside', false],
  ['<div><a href="#t1">1</a><div>A chart</div></div>', 'div', true],
])('below a text %s in an %s is kept if the text refers to it: %s', (note, tag, isKept) => {
  const link = isKept ? '<p>High water.<a href="#n1">1</a></p>' : ''
  const notes = `<${tag} class="notes"><ol><li id="n1">${note}</li></ol></${tag}>`
  const html = extract(`<div class="text">${prose}${link}</div>${notes}`)
  expect(html.includes('A chart')).toBe(isKept)
  // The id has to stay with the note, or the mark in the text would lead nowhere.
  expect(html.includes('id="n1"')).toBe(isKept)
})

test('the short parts beside a long one are kept, what the site adds there is not', () => {
  // Seven boxes beside one another, where the one called "prose" is about six times as long as the
  // lead or the epilogue. The boxes for the author and for comments have as much prose as those
  // two, so length can't tell which to keep.
  const html = extract(
    [
      `<div class="lead"><p>First. ${prose}</p></div>`,
      '<div class="share"><a href="/share">menu</a></div>',
      `<div class="prose">${prose.repeat(5)}<h2>Tools</h2>${prose}</div>`,
      '<figure><img src="a.png"></figure>',
      `<div class="epilogue"><p>Last. ${prose}</p></div>`,
      `<div class="author-box"><p>menu ${prose}</p><a href="/ann">menu</a></div>`,
      `<section id="comments"><h2>Comments</h2><div class="comment-1">menu ${prose}</div></section>`,
    ].join(''),
  )
  expect(html.match(/First|Tools|a\.png|Last|menu/g)).toEqual(['First', 'Tools', 'a.png', 'Last'])
})

test('chapters beside one another are the text, also where nothing on the page says so', () => {
  // The class on the html element speaks of a sidebar, though it holds the whole page, so dropping
  // by that word would leave nothing. The chapter in the middle has nine times the prose of the
  // others and must not push them out.
  const { html } = extractArticle(
    `<html class="sidebar-visible"><title>Tides</title><body>
      <div class="help"><p>menu</p></div>
      <div class="page"><div class="content">
        ${chapter('id="first"', 'First')}${chapter('', 'Tools').replace(prose, prose.repeat(9))}${chapter('', 'Last')}
      </div></div>
      <template><svg></svg></template></body></html>`,
    'https://site.example/posts/one',
  )!
  // The id has to come back as well, since links may lead to it, and the drawing in the template
  // must not.
  expect(html.match(/id="first"|First|Tools|Last|menu|svg/g)).toEqual([
    'id="first"',
    'First',
    'Tools',
    'Last',
  ])
})

test('the only note of a manual stays where its links are named in the old way', () => {
  // The page stands at "/posts/one", so "one#FTN.1" leads to a place within it, although it names
  // a file. Mark and note point at each other by the names of anchors, with no id anywhere.
  const mark = '<a name="1" href="one#FTN.1">[1]</a>'
  const note = `<td><a name="FTN.1" href="one#1">[1]</a></td><td><p>See <a href="b#m">here</a>.</p></td>`
  // The note stands outside the box with the text, in a table with one row, so there are no other
  // notes beside it to show what it is.
  const page = `<div><h1>Tides</h1>${prose}<p>High.${mark}</p></div><h3>Notes</h3><table><tr>${note}</tr></table>`
  const { html } = extractArticle(`<title>Tides</title>${page}`, 'https://site.example/posts/one')!
  expect(html).toContain('See ')
})

// The classes of the two boxes share their beginning and differ by a number, a code or one word.
// That they are of one kind speaks for the second box, which has a heading and links but no
// paragraph.
test.each([
  ['et_pb_row et_pb_row_0', 'et_pb_row et_pb_row_1'],
  ['element element-3ad4f21 box', 'element element-c09be44 box'],
  ['page-section width--full', 'page-section width--inset'],
])('a chapter of links is kept where a page builder made its box: %s', (first, second) => {
  const boxes = `<div class="${first}"><h1>Tides</h1>${prose}</div><div class="${second}"><h2>Tools</h2>${list}</div>`
  const { html } = extractArticle(
    `<title>Tides</title><main><div>${boxes}</div></main>`,
    'https://site.example/posts/one',
  )!
  expect(html).toContain('A chart')
})

test.each(['<p>Low at six, and once more at noon, as far as the birds can tell.</p>', list])(
  'a short main part is not taken for a part of the site: %s',
  (text) => {
    // Nine paragraphs of help are longer than the main part, and they stand before it. What speaks
    // for the shorter one is the main element.
    const help = `<div><h2>Help</h2>${'<p>Press S for the menu.</p>'.repeat(9)}</div>`
    const page = `<title>Tides</title>${help}<div><main>${text}</main></div>`
    const { html } = extractArticle(page, 'https://site.example/posts/one')!
    expect(html).toMatch(/Low at six|A chart/)
    expect(html).not.toContain('menu')
  },
)

// Each box below repeats the prose nine times, its article twice, so the longest part of the page
// is the wrong one. Names and headings show it: "comments" in the first case, "More stories" above
// a linked title in the second.
test.each([
  [
    'comments',
    '<div class="card"><a href="/1"><h3>A chart</h3></a></div>',
    `<section id="comments"><h2>Comments</h2><div class="comment-1"><p>menu</p>${prose.repeat(9)}</div></section>`,
  ],
  [
    'excerpts',
    '',
    `<div><h3>More stories</h3><div><h4><a href="/2">menu</a></h4>${prose.repeat(9)}</div></div>`,
  ],
])('an article is not given up for the longer %s below it', (_, ending, box) => {
  const text = `<article><h1>Tides</h1><p>First.</p>${prose}${prose}${ending}</article>`
  const { html } = extractArticle(`<title>Tides</title>${text}${box}`, 'https://a.example/one')!
  expect(html.match(/First|menu/g)).toEqual(['First'])
})

test('a text without paragraphs is not given up for a paragraph beside it', () => {
  // Turns the paragraphs into loose text with two line breaks after each, so not one p element is
  // left in the long text.
  const words = prose.replaceAll('<p>', 'High water. ').replaceAll('</p>', '<br><br>')
  const page = `<title>Tides</title><div class="text">${words}</div><article class="card"><p>By the sea. ${prose}</p></article>`
  // The prose with its tags is found in the card alone, as the long text has lost them, so the
  // card is what gets cut down to about one paragraph. It is still the one place with a p element
  // and the tag of an article.
  const { html } = extractArticle(page.replace(prose, prose.slice(0, 130)), 'https://a.example')!
  expect(html).toContain('High water')
})

test('a newsletter put together of tables keeps its pictures', () => {
  const table = (name: string, content: string) =>
    `<table class="${name}"><tbody><tr><td>${content}</td></tr></tbody></table>`
  // Words lie two tables deep and the picture one, all within the table of the whole letter. The
  // parts are thus tables beside one another that differ in depth, and the picture's has no words
  // that would speak for it.
  const block = (content: string) => table('words', table('inner', content))
  const letter =
    block(`<h2>First</h2>${prose}`) +
    table('picture', '<img src="a.png">') +
    block(`<h2>Last</h2>${prose}${prose}`)
  const page = `<title>Tides</title><center>${table('letter', letter)}</center>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html.match(/First|a\.png|Last/g)).toEqual(['First', 'a.png', 'Last'])
})

test('parts of a text stay also where only some of them can be shared', () => {
  const plain = (words: string) => `<div class="part"><h2>${words}</h2>${prose}</div>`
  // The parts with a button have twice the prose of the plain ones. The first and the last part
  // are thus shorter and of another make than their neighbours, and must not be dropped for that.
  const shared = (words: string) =>
    `<div class="part"><h2>${words}</h2><button>Copy link</button>${prose}${prose}</div>`
  const parts = plain('First') + shared('Second') + shared('Third') + plain('Last')
  const page = `<title>Tides</title><div>${parts}</div>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html.match(/First|Second|Third|Last/g)).toEqual(['First', 'Second', 'Third', 'Last'])
})

/**
 * A post with what a forum puts around it: votes above, buttons beside the code, remarks and a way
 * to share below. "Follow the tide." begins like a button and the picture is within a link, yet
 * both are text; the remarks say "menu".
 */
const post = (kind: string, words: string) =>
  `<div class="${kind}"><div class="votes"><button>Up</button> 4</div><div class="body"><p>${words} ${prose}</p><p>Follow the tide.</p>
    <div><pre>tide()</pre><button>Copy</button><button>Copy</button></div><p><a href="/file/1"><img src="a.png"></a></p></div>
    <ul class="comments"><li>menu</li></ul><a class="share" href="/share">Share</a></div>`

// Classes for the opening post and two answers. Either the answers of one thread differ in their
// class, or all posts are called comments, which elsewhere goes with being left out.
test.each([
  ['question', 'answer accepted', 'answer'],
  ['first-comment', 'comment', 'comment'],
])('a thread whose posts can be voted on and shared is kept whole: %s, %s, %s', (...kinds) => {
  // The index becomes the number in "Post 0" to "Post 2", from which the last check tells the
  // order.
  const [first, second, third] = kinds.map((kind, index) => post(kind, `Post ${index}.`))
  // The opening post stands outside the box with the answers, and the last answer has twice the
  // prose, so the longest post is not the first.
  const answers = `<div id="answers"><h2>2 answers</h2>${second}${third!.replace(prose, prose + prose)}</div>`
  const page = `<title>Tides</title><main><h1>Tides</h1>${first}${answers}</main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  // Each of the three posts has to give its four markers in turn, twelve in all, which also shows
  // that no post came twice.
  expect(html.match(/Post \d|Follow|tide\(\)|a\.png|menu/g)).toEqual(
    [0, 1, 2].flatMap((index) => [`Post ${index}`, 'Follow', 'tide()', 'a.png']),
  )
})

/**
 * Replies that could be lost for being short: a question, some words of one line, a sentence that
 * begins with "Follow" as a button might, and a list.
 */
const answers = [
  '<p>Which pump do you have?</p>',
  `<p>The blue one. ${prose.slice(3, 120)}</p>`,
  '<p>Follow the manual.</p>',
  '<p>Take:</p><ul><li>a hose</li></ul>',
]

// The star is where the words of a post go. With the first frame the opening post is long; with
// the second no post is, so no single box stands out as the text.
test.each([
  [
    '<div class="post"><div><a href="/ann">Ann</a></div><div class="text">*</div><div><button>Like</button><button>Reply</button></div></div>',
    prose,
  ],
  [
    '<article class="message"><div class="body">*</div><footer><button>Reply</button></footer></article>',
    '',
  ],
])('a thread keeps its short posts, too, in their order: %s', (frame, opening) => {
  const posts = [`<p>It leaks.</p>${opening}`, ...answers].map((it) => frame.replace('*', it))
  const page = `<title>Leak</title><nav><a href="/">menu</a></nav><main><h1>Leak</h1>${posts.join('')}</main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html.match(/It leaks|Which pump|blue|manual|hose|menu/g)).toEqual([
    'It leaks',
    'Which pump',
    'blue',
    'manual',
    'hose',
  ])
})

test('short posts do not run together', () => {
  // The words stand right in the box without a paragraph, and a button is what parts one post from
  // the next. Once the button and the box are gone, "One.Two." could be left.
  const posts = ['One.', 'Two.'].map((it) => `<div class="post">${it}<button>Like</button></div>`)
  const first = `<div class="post">${prose}<button>Like</button></div>`
  const page = `<title>Tides</title><main>${first}${posts.join('')}</main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  // Wants at least one tag between the two posts; the flag lets the pattern run over line breaks.
  expect(html).toMatch(/One\.<.*>Two\./s)
})

test('comments that can be voted on as the text above them are left out', () => {
  // The builder of the threads makes the text, the comment and the post in the footer, so votes
  // and a link for sharing can't decide. What differs is where they stand: in a box for comments
  // or in the page's foot. The card has one paragraph as an excerpt below its linked heading.
  const page = `<title>Tides</title><main>${post('text', `First. ${prose}`)}<div id="comments">${post('comment', 'menu')}</div>
    <div class="card"><a href="/1"><h3>menu</h3></a>${prose.slice(0, prose.length / 5)}</div><div class="page-footer">${post('', 'menu')}</div></main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html.match(/First|menu/g)).toEqual(['First'])
})

/**
 * The number right after the word is how the large table below follows each piece. One digit is
 * read, so a case has ten numbers at most, 0 to 9.
 */
const line = (index: number) => `<p>Line ${index}. ${prose.slice(3, 129)}</p>`
/**
 * The middle box is the longest, and what is passed in stands at the end of the first one: a box
 * with something of the site in it still has text to keep.
 */
const inBoxes = (extra: string) =>
  `<article><h1>Tides</h1><div class="a">${line(0)}${extra}</div><div class="b">${line(1)}${prose}</div><div class="c">${line(2)}</div></article>`
const row = (content: string) => `<tr><td>${content}</td></tr>`
/**
 * An article within an article: the inner one has the words, the outer one also the links for the
 * author and the number of the post.
 */
const guestPost = (index: number, words: string) =>
  `<article class="message"><h4><a href="/ann">Ann</a></h4><a href="/p/${index}">#${index}</a><article>Line ${index}. ${words}</article></article>`

test.each([
  ['a box with an advertisement', inBoxes('<div class="ad-slot">menu</div>')],
  ['a box with a form', inBoxes('<form><input><button>menu</button></form>')],
  [
    'a thread for guests',
    `<h1>Tides</h1>${['Why?', prose, 'Thanks!'].map((it, i) => guestPost(i, it)).join('')}`,
  ],
  [
    'a list, a table and code beside the box with the text',
    `<article><h1>Tides</h1><div>${line(0)}${prose}</div><ul><li>Line 1</li></ul><table><tr><td>Line 2</td><td>3</td></tr></table><pre>Line 3</pre></article>`,
  ],
  [
    'a letter whose parts are rows of one table',
    `<table>${row('<img src="a.png">')}${row(`<h1>Tides</h1>${line(0)}`)}${row(`<table><tr><td><h3>Line 1</h3></td><td>Line 2</td></tr></table>`)}${row(line(3) + prose)}${row('<p>Line 4</p>')}</table>`,
  ],
  [
    'paragraphs that begin like lists of the site',
    `<article>${['', '', 'Popular with ', 'More from ', ''].map((it, i) => `<div class="text-${i}">${line(i).replace('<p>', `<p>${it}`)}</div>`).join('')}</article>`,
  ],
  [
    'what a tab or a tap shows',
    `<main>${line(0)}<div role="tabpanel"><pre>Line 1</pre></div><div role="tabpanel" hidden><pre>Line 2</pre></div><p>Line 3<span style="display:none"> and Line 4. ${prose.slice(3, 129)}</span></p></main>`,
  ],
  [
    'a short note in Chinese',
    '<div><h1>Tides</h1><p>渡轮今晨搁浅。Line 0</p><p>无人受伤。Line 1</p></div><div class="footer"><p>menu 版权所有 © 2024 港口新闻网 未经授权禁止转载 违法和不良信息举报电话</p></div>',
  ],
  [
    'a text before a longer one',
    `<main><article><h1>Tides</h1>${line(0)}</article><article><h1>menu</h1>${prose}</article></main>`,
  ],
  [
    'a text above comments in German',
    `<div><h1>Tides</h1>${line(0)}${prose}${prose}</div><div class="kommentare"><p>menu ${prose}</p></div>`,
  ],
  [
    'a chapter on comments, above what readers wrote',
    `<main><h1>Tides</h1>${prose}${prose}${line(0)}<h2>Kommentare</h2><div><code>Line 1</code></div>${line(2)}<h2>Kommentare</h2><div><b>Ann Lee, 3. Mai 2024</b><p>menu ${prose}</p></div></main>`,
  ],
  [
    'chapters named as boxes of the site',
    `<main><h1>Tides</h1>${line(0)}${prose}<div class="related-work"><h2>Related work</h2>${line(1)}</div><div class="menu"><ul><li>Line 2: soup</li></ul></div></main>`,
  ],
  [
    'short facts above a long text',
    `<main><h1>Tides</h1><div class="facts"><p>When: Line 0</p></div><div>${line(1)}${prose}</div></main>`,
  ],
  [
    'a text beside a sidebar',
    `<div><h1>Tides</h1></div><div class="with-sidebar"><div>${line(0)}${line(1)}</div><div class="sidebar"><p>menu</p></div></div>`,
  ],
  ...['sidebar', 'sidebar-on-right'].map((name) => [
    `a recipe in columns, one of them called "${name}"`,
    `<div><h1>Tides</h1></div><div><div class="${name}"><h2>Line 0</h2><ul><li>Three leeks, cut as thin as the knife allows</li><li>Line 1: <a href="/salt">salt</a></li></ul></div><div>${line(2)}${prose}</div></div>`,
  ]),
  [
    'remarks between paragraphs, and the feet of cards',
    `<div><h1>Tides</h1><div>${line(0)}</div><div class="sidebar"><b>Line 1</b><pre>tide()</pre></div>${line(2)}<div class="card"><p>Line 3</p><div class="card-footer">Line 4</div></div>${line(5)}${prose}</div><div class="sidebar"><p>menu</p></div>`,
  ],
  [
    'a chapter within the mark of its place',
    `<div><h1>Tides</h1>${line(0)}${prose}${prose}</div><div><a name="one"><h2>Line 1</h2><p>Line 2</p></a></div>`,
  ],
  [
    'a series whose headings are links',
    `<main><article><h1>Tides</h1>${line(0)}<div><h3><a href="/1">Line 1</a></h3><p>Low.</p></div><div><h3><a href="/2">Line 2</a></h3><p>High.</p></div></article></main>`,
  ],
  [
    'steps that lead to a guide',
    `<main><h1>Tides</h1>${line(0)}<ol><li>Follow the <a href="/guide">guide for Line 1</a>.</li><li>Line 2</li></ol></main>`,
  ],
  [
    'chapters with a header each',
    `<div><h1>Tides</h1>${line(0)}<div><header><h2>Line 1</h2></header>${line(2)}</div></div>`,
  ],
  [
    'a text below a list of the site in the same box',
    `<div><h1>Tides</h1></div><div><div><h3>Related recipes</h3><h4><a href="/1">menu of the harbour</a></h4></div><div>${line(0)}${prose}</div></div>`,
  ],
  [
    'hidden answers, facts and authors',
    `<main><h1>Tides</h1><div class="event__meta">Line 0</div>${line(1)}<h3>Open?</h3><p hidden>Line 2</p><h2>Salt</h2><p class="author">Line 3</p></main>`,
  ],
  [
    'a short part that only subscribers read, above long comments',
    `<article><h1>Tides</h1>${prose}${prose}<div class="paywall has-ads">${line(0)}${line(1)}<p><a href="/map">Line 2</a></p></div></article><section id="comments"><h2>Comments</h2><div class="comment">menu ${prose}</div></section>`,
  ],
  [
    'a chapter whose heading gave it the name of a bar',
    `<main><h1>Tides</h1>${line(0)}<section id="sharing-data"><h2>Sharing data</h2><p>Line 1</p><pre>Line 2</pre></section></main>`,
  ],
  [
    'photos that lead to a larger one, with their words',
    `<main><h1>Tides</h1>${line(0)}<div><a href="/large.jpg"><img src="a.jpg"><span>Line 1</span></a></div>${line(2)}</main>`,
  ],
  [
    'what a text comes to, and where the site goes on',
    `<main><h1>Tides</h1>${line(0)}<div><h2><a href="/1">Line 1</a></h2><p>Low.</p></div><h2>How to apply</h2><ol><li><a href="/2">Line 2</a></li></ol><h2>Read more</h2><ul><li><a href="/3">menu</a></li><li><a href="/4">menu</a></li></ul></main>`,
  ],
  [
    'the last chapter of a plain page, whose entries are links',
    `<h1>Tides</h1>${line(0)}${prose}<h2>Line 1</h2><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul>`,
  ],
  [
    'a recipe beside its article',
    `<main><article><h1>Tides</h1>${line(0)}${prose}</article><section><h2>Soup</h2><ul><li>Line 1: three leeks, cut as thin as the knife allows</li><li>Line 2</li></ul></section><article><h2><a href="/1">menu</a></h2><p>menu</p></article></main>`,
  ],
  [
    'an answer behind a button',
    `<main><h1>Tides</h1>${line(0)}<div><button>Show answer</button></div><div style="display:none">Line 1</div>${line(2)}</main>`,
  ],
  [
    'a text whose parts are articles',
    `<main><article><h1>Tides</h1>${line(0)}${prose}</article><article><h2>Line 1</h2><ul><li>Line 2</li></ul></article><article><h2>Line 3</h2>${line(4)}</article></main>`,
  ],
  [
    'a text above a list of remarks',
    `<div><h1>Tides</h1>${line(0)}${prose}${prose}<ol class="commentlist"><li>menu ${prose.slice(0, 129)}</li></ol></div>`,
  ],
  [
    'a list of places below the text',
    `<main><h1>Tides</h1>${line(0)}${prose}<div>${['1', '2', '3'].map((it) => `<div><h3><a href="/${it}">Line ${it}</a></h3><p>A place by the sea.</p></div>`).join('')}</div></main>`,
  ],
  [
    'pictures and facts beside the article, above what readers said',
    `<main><article><h1>Tides</h1>${line(0)}${prose}${prose}</article><section><img src="a.png" alt="Line"><p>Line 1</p></section><table><tr><td>Line 2</td><td>3</td></tr></table><h3>4 Responses</h3><ol class="list"><li>menu ${prose.slice(0, 129)}</li></ol></main>`,
  ],
  [
    'an entry and a chapter that a site links, a timetable and answers to a question',
    `<main><h1><a href="/one">Tides</a></h1>${line(0)}<div><h2><a href="/gull">Line 1</a></h2></div>${prose}<table><tr><th>Line 2</th></tr><tr><td><p>Low</p><p>High</p><p>Low</p></td></tr></table><h2>Two responses to the tide</h2><ul><li>Line 3</li></ul></main>`,
  ],
  [
    'a guide whose names stand in a column and lead to pages of their own',
    `<article><h1>Tides</h1>${line(0)}${[1, 3, 5].map((it) => `<div class="row row-${it}"><div class="third"><a href="/${it}"><img src="a.png"></a><h3><a href="/${it}">Line ${it}</a></h3></div><div class="rest">${line(it + 1)}</div></div>`).join('')}</article>`,
  ],
  [
    'boxes with the numbers of a page builder, and answers in what it calls a menu',
    `<main><h1>Tides</h1><div class="element-3ad4f21">${line(0)}</div><div>Open?</div><nav class="dropdown"><p>Line 1: ${prose.slice(3, 129)}</p></nav><nav><a href="/">menu</a></nav></main>`,
  ],
  [
    'a text above links that say how other ones begin',
    `<article><h1>Tides</h1>${line(0)}${prose}<nav><a href="/1"><div>menu</div><div>Low at six.</div></a></nav><div class="related"><a href="/2">menu${prose.replaceAll('p>', 'div>')}</a></div></article>`,
  ],
  [
    'steps that the page calls so, in one box with other recipes',
    `<article><h1>Tides</h1>${line(0)}${prose}<div><div>Related recipes<h3><a href="/1">A soup</a></h3></div><div itemprop="recipeInstructions">${line(1)}</div></div></article>`,
  ],
  [
    'cards whose heading and whose text stand in boxes beside them',
    `<main><section><h1>Tides</h1>${prose}</section><section><h2>Line 0</h2></section>${[1, 3].map((at) => `<section><div class="grid">${[at, at + 1].map((n) => `<a class="card" href="/${n}"><img src="${n}.jpg"><h3>Line ${n}</h3><p>Four rooms and a cat.</p></a>`).join('')}</div></section><section>${line(at + 5)}</section>`).join('')}</main>`,
  ],
  [
    'chapters that end with cards, also the last, where each piece has a box of its own',
    `<main><h1>Tides</h1>${prose}${[0, 4].map((at) => `<section><div><h2>Line ${at}</h2></div><div>${line(at + 1)}</div><div><div class="cards">${[at + 2, at + 3].map((n) => `<a href="/${n}"><img src="${n}.jpg"><h3>Line ${n}</h3><p>Four rooms and a cat.</p></a>`).join('')}</div></div></section>`).join('')}</main>`,
  ],
  [
    'chapters that hold nothing but a card',
    `<article><h1>Tides</h1>${prose}<section><h2>Line 0</h2><p>Quiet.</p><div><div><a href="/mill"><img src="a.jpg"><h3>The Mill</h3><p>Line 1: eight rooms above the water, and breakfast on the roof until eleven.</p></a></div></div></section><section><h2>By the sea</h2><div><div><a href="/bell"><img src="b.jpg"><h3>The Bell</h3><p>Line 2: a former school whose bell still rings at eight, so go to bed early.</p></a></div></div></section></article>`,
  ],
  [
    'who has written each post of a forum',
    `<main><h1>Tides</h1>${[0, 2, 4].map((at) => `<article class="message"><aside class="messageSidebar" itemprop="author"><a href="/u/${at}">Line ${at}</a></aside>${line(at + 1)}</article>`).join('')}</main>`,
  ],
  [
    'who has written each post of a forum, by links named after their kind',
    `<main><h1>Tides</h1>${[0, 2, 4].map((at) => `<div class="message"><div><span><a class="link-navigation" href="/u/${at}">Line ${at}</a></span></div>${line(at + 1)}</div>`).join('')}</main>`,
  ],
  [
    'a guide that ends with cards for its chapters',
    `<main><h1>Tides</h1>${line(0)}${prose}<section>${['1', '2'].map((it) => `<article><a href="/${it}"><h2>Line ${it}</h2><p>How to read it</p></a></article>`).join('')}</section></main>`,
  ],
  [
    'a day beside a button, and the facts beside a text',
    `<body><div class="hall"><h1>Tides</h1><div>12 May 2024, 19:00, Line 0<button>menu</button></div>${line(1)}${prose}</div><aside><h2>Line 2</h2><p>12 May 2024, from seven to ten</p><p>Old town hall, third floor</p><p><a href="/1">Line 3</a></p></aside></body>`,
  ],
  [
    'hours and prices below the box with most of the text',
    `<div class="a"><h1>Tides</h1>${line(0)}${prose}</div><div class="b"><h2>Line 1</h2></div><div class="c"><p>Line 2: from nine to noon</p></div><div class="d"><a href="/">menu</a></div>`,
  ],
  [
    'short sentences beside a dialog and a way to the comments',
    `<article><h1>Tides</h1><div><p>Line 0.</p><dialog><a href="#a">menu</a></dialog></div>${prose}<div><p>Line 1.</p><nav><a href="#a">menu</a></nav></div><h2 id="a">Line 2</h2>${line(3)}</article>`,
  ],
  [
    'a recipe in columns that leads to another one',
    `<article><h1>Tides</h1>${line(0)}<div><div class="sidebar"><h2>Line 1</h2><ul><li>Three leeks, cut as thin as the knife allows</li><li><a href="/stock">Line 2: some stock</a></li></ul></div><div>${line(3)}${prose}</div></div></article>`,
  ],
  [
    'hours and notes beside the article',
    `<main><article><h1>Tides</h1>${line(0)}${prose}<a href="#one">1</a></article><h2>Line 1</h2><p>Line 2: from nine to noon</p><aside><ol><li id="one"><a href="https://gull.example/">Line 3</a></li></ol></aside></main>`,
  ],
  [
    'when, where, a linked picture and the sources beside the article',
    `<main><article><h1>Tides</h1>${line(0)}${prose}</article><div><time>Line 1</time></div><address>Line 2</address><figure><a href="/a.png"><img src="a.png"></a><figcaption>Line 3</figcaption></figure><section><h2>Line 4</h2><ol><li><a href="https://gull.example/">Line 5</a></li></ol></section><section><h2>Shore</h2><ul><li><a href="/1">menu</a></li></ul></section></main>`,
  ],
  [
    'chapters that are articles, with links to themselves',
    `<main><article><h1>Tides</h1>${line(0)}</article><article id="two"><h2>Line 1 <a href="#two">#</a></h2>${line(2)}</article></main>`,
  ],
  [
    'words of which only a description or a label tells screen readers',
    `<main><h1>Tides</h1>${line(0)}<figure><img src="a.png" alt="line 1"><figcaption aria-hidden="true">Line 1</figcaption></figure><h2 aria-label="line 2"><span aria-hidden="true">Line 2</span></h2><div><span aria-hidden="true">menu</span><span>Line 3</span></div></main>`,
  ],
  [
    'a thread whose posts stand in a box for comments',
    `<div><h1>Tides</h1><div id="comments">${line(0)}${line(1)}</div>${line(2)}</div>`,
  ],
  [
    'answers that are each called "comments"',
    `<main><h1>Tides</h1>${line(0)}${[1, 2, 3].map((it) => `<div class="comments">${line(it)}</div>`).join('')}</main>`,
  ],
  [
    'an advert whose parts are called so',
    `<div class="ad-view"><h1>Tides</h1><div class="ad-price">Line 0</div>${line(1)}${prose}<div class="ad-contact"><a href="tel:12">Line 2</a></div></div>`,
  ],
  [
    'the chapters of a manual below a short introduction',
    `<div><h1>Tides</h1></div><div><div><p>Line 0. All that is known of them, from the moon to the shore, in three parts for sailors.</p></div><div><ul>${[1, 2, 3].map((it) => `<li><a href="/${it}">Line ${it} of the tide tables</a></li>`).join('')}</ul></div></div>`,
  ],
  [
    'what a last line leads to',
    `<h1>Tides</h1>${line(0)}<p>Line 1:</p><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul>`,
  ],
  [
    'what a manual says of comments, and the code below it',
    `<main><h1>Tides</h1>${line(0)}<div class="method" id="method-skip_line_comments"><b>skip_line_comments</b><p>Line 1</p><div id="skip_line_comments-source">Line 2: skip_line_comments</div></div></main>`,
  ],
  [
    'a chapter on comments whose id says more than its heading',
    `<main><h1>Tides</h1>${line(0)}<section id="syntax-comments"><h2>4.1. Comments</h2><p>Line 1</p></section>${line(2)}</main>`,
  ],
  [
    'a box in navy, and where to write to',
    `<main><h1>Tides</h1>${line(0)}<p class="text-navy">Line 1: <a href="/tickets">tickets</a></p><div class="ways-to-respond">Line 2</div>${line(3)}</main>`,
  ],
  [
    'who wrote a reply, and a notice that leads somewhere',
    `<main><h1>Tides</h1>${line(0)}<div class="reply-author"><a href="/ann">Line 1</a></div>${line(2)}<div class="notification-banner"><h2>Line 3</h2><p><a href="/guide">Line 4</a></p></div>${line(5)}</main>`,
  ],
  ['facts above a text', `<main><h1>Tides</h1><div class="meta">Line 0</div>${line(1)}</main>`],
  [
    'the authors of a list of books',
    `<main><h1>Tides</h1><p>Line 0: three books</p>${[1, 2, 3].map((it) => `<div><h3>Shore</h3><div class="author">Line ${it}</div></div>`).join('')}</main>`,
  ],
  [
    'answers in a box for comments, below a short question',
    `<main><h1>Tides</h1>${line(0)}<div class="comments"><p>Line 1</p>${line(2)}</div></main>`,
  ],
  [
    'short replies beside the names of who wrote them',
    `<main><h1>Tides</h1>${line(0)}${[1, 2].map((it) => `<div class="reply"><a href="/ann">Ann Lee</a><p>Line ${it}</p></div>`).join('')}<div class="reply">${line(3)}</div></main>`,
  ],
  [
    'dishes that lead to pages of their own',
    `<main><h1>Tides</h1>${line(0)}<div class="menu">${[1, 2].map((it) => `<div><h3><a href="/${it}">Line ${it}</a></h3><p>with bread, 12 pounds</p></div>`).join('')}</div></main>`,
  ],
  [
    'all that a page has, whatever its box is called',
    '<main><h1>Tides</h1><div class="related"><p>Line 0: bread and soup</p><a href="/1">Line 1</a></div></main>',
  ],
  [
    'when and where, with a link',
    `<main><h1>Tides</h1><div class="entry-meta">Line 0, <a href="/hall">Hall</a>, Line 1</div>${line(2)}</main>`,
  ],
  [
    'a chapter whose id is in another language',
    `<main><h1>Tides</h1>${line(0)}${prose}${prose}<section id="comments"><h3>Commentaires</h3><p>Line 1</p></section>${line(2)}</main>`,
  ],
  [
    'a chapter within the mark of its place, which was left open',
    `<main><h1>Tides</h1>${line(0)}<a id="related-work"/><h2>Line 1</h2><p>Line 2</p><a id="end"></a>${line(3)}</main>`,
  ],
  [
    'steps that go on after what they lead to',
    `<main><h1>Tides</h1>${line(0)}<p>Follow <a href="/guide">the guide</a> to Line 1:</p><p>You may <a href="/2">skip</a> Line 2</p>${line(3)}</main>`,
  ],
  [
    'the contents of a book',
    `<main><h1>Tides</h1><div><h2>Contents</h2><ul><li><a href="/1">Line 0</a></li><li><a href="/2">Line 1</a></li></ul></div></main>`,
  ],
  [
    'short posts whose class says where their author stands',
    `<main><h1>Tides</h1><ul><li><article class="messageSidebarOrientationLeft">${line(0)}${prose}</article></li><li><article class="messageSidebarOrientationLeft"><a href="/ann">Ann</a><p>Line 1: the blue one</p></article></li></ul></main>`,
  ],
  [
    'a short entry that bears the name of its author, above another one',
    `<main><h1>Tides</h1><div class="entry-author-ann entry"><p>Line 0: low water, and the boats lie on the sand</p></div><div class="entry">${line(1)}</div></main>`,
  ],
  [
    'an article filed under what is called comments, below its lead',
    `<div><h1>Tides</h1>${line(0)}${prose}${prose}</div><article class="hentry category-comments">${line(1)}${prose}</article>`,
  ],
  [
    'the chapters of a book between links to its other pages',
    `<div><a href="/0">menu</a></div><div><h1>Tides</h1><p>Line 0: a book for whoever lives by the harbour and looks at the water each day</p><div class="toc"><dl>${[1, 2, 3].map((it) => `<dt>${it}. <a href="/${it}">Line ${it}, on all that the water brings to the harbour</a></dt>`).join('')}</dl></div></div><div><a href="/9">menu</a></div>`,
  ],
  [
    'numbered chapters, one of them a list of what has its own page',
    `<main><h1>Tides</h1><section class="part-1">${line(0)}${prose}</section><section class="part-2"><h2>Line 1</h2><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul></section><section class="part-3">${line(4)}</section></main>`,
  ],
  [
    'a text that begins with the words of a list, and ends with a link',
    `<main><h1>Tides</h1><figure><img src="a.png"><figcaption>Line 0: ${prose.slice(3, 99)}</figcaption></figure><div class="entry-content"><p>In this article, we look at what the water brings to Line 1.</p>${prose}<h2><a href="/2">Line 2</a></h2></div></main>`,
  ],
  [
    'a folded table',
    `<main><h1>Tides</h1>${line(0)}<div class="NavFrame"><div class="NavHead">Line 1</div><div class="NavContent"><table><tr><th>Low</th><td><a href="/2">Line 2</a></td></tr></table></div></div></main>`,
  ],
  [
    'hidden answers that are nothing but links',
    `<main><h1>Tides</h1>${line(0)}${prose}<h3><button aria-controls="a">Line 1?</button></h3><div id="a" hidden><a href="/2">Line 2</a></div><h3>Line 3?</h3><div style="display:none"><a href="/4">Line 4</a></div></main>`,
  ],
  [
    'answers in boxes for menus',
    `<main><nav><div><a href="/1">menu</a></div></nav><h1>Tides</h1>${line(0)}${prose}<div>Line 1?</div><nav><div>Line 2, on any Friday.</div></nav></main>`,
  ],
  [
    'a chapter of cards that lead elsewhere as a whole, but not the stories below the text',
    `<main><h1>Tides</h1>${line(0)}${prose}<h2>Line 1</h2><div class="row"><a href="/2"><h3>Line 2</h3>Mondays</a><a href="/3"><h3>Line 3</h3>Fridays</a></div><h2>Line 4</h2>${prose}<div class="row"><a href="/5"><h3>menu</h3></a><a href="/6"><h3>menu</h3></a></div></main>`,
  ],
  [
    'cards that say when and where, between paragraphs',
    `<main><h1>Tides</h1>${line(0)}${prose}<div><div><a href="/1"><h3>Line 1</h3>Mondays</a></div><div><a href="/2"><h3>Line 2</h3>Fridays</a></div></div>${line(3)}</main>`,
  ],
  [
    'chapters that are lists of links beside a long box',
    `<main><h1>Tides</h1><div class="text">${line(0)}${prose}${prose}</div><div class="heading"><h2>Line 1</h2></div><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul><div class="heading"><h2>Line 4</h2></div><div class="text">${line(5)}</div></main>`,
  ],
  [
    'such chapters in an encyclopedia and in a manual, whose headings have their own links',
    `<main><h1>Tides</h1><div class="text">${line(0)}${prose}${prose}</div><div><h2>Line 1</h2><span class="mw-editsection">[<a href="/w?veaction=edit">menu</a>]</span></div><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul><h2 id="a">Line 4<a href="#a">#</a></h2><ul><li><a href="/5">Line 5</a></li><li><a href="/6">Line 6</a></li></ul>${line(7)}</main>`,
  ],
  [
    'what a few words introduce beside a long box: lists, a table and a button',
    `<main><h1>Tides</h1><div class="text">${line(0)}${prose}${prose}</div><h2>Walks</h2><p>Line 1</p><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul><p>Line 4</p><div><a href="/5">Line 5</a> <a href="/6">Line 6</a></div>${line(7)}<figure><table><tr><td><a href="/8">Line 8</a></td><td>5</td></tr><tr><td><a href="/9">Line 9</a></td><td>7</td></tr></table></figure><p>All of these start at the church, where the boats of the harbour are built:</p><ul><li><a href="/2">Line 2</a></li><li><a href="/3">Line 3</a></li></ul></main>`,
  ],
  [
    'a list of cards below its introduction',
    `<main><h1>Tides</h1>${line(0)}<div>${[1, 2, 3, 4].map((it) => `<a href="/${it}"><h3>Line ${it}</h3>Open from six, free on Sundays</a>`).join('')}</div></main>`,
  ],
  [
    'what to do, and what is recommended for it',
    `<main><h1>Tides</h1>${line(0)}${prose}<p><a href="/1">Sign up for Line 1</a></p><section><h2>Recommended boats</h2><ul><li><a href="/2">Line 2</a></li></ul></section>${prose}<p><a href="/3">Sign up for our newsletter: menu</a></p></main>`,
  ],
  [
    'steps whose boxes are called navigation',
    `<main><h1>Tides</h1>${line(0)}${prose}<ol><li><h2>Line 1</h2><div class="step-nav"><ul><li><a href="/2">Line 2</a></li></ul></div></li></ol></main>`,
  ],
  [
    'links below an introduction, before chapters that hold one another',
    `<section><h1>Tides</h1><p>Line 0 is what every reader of this guide to the shore should know first.</p><ul><li><a href="/1">Line 1</a></li><li><a href="/2">Line 2</a></li></ul><section><h2>Line 3</h2>${prose}</section><section><h2>Line 4</h2><p>It falls.</p></section></section>`,
  ],
  ...['Advertisement', 'Read more', 'More about the lake'].flatMap((words) => [
    [
      `a part that begins with "${words}", and holds a card`,
      `<article><h1>Tides</h1><div>${line(0)}${prose}</div><div><div>${words}</div>${line(1)}${line(2)}<div><a href="/1"><img src="a.png"><h3>The menu of the harbour</h3></a></div>${line(3)}</div><div>${line(4)}${prose}</div></article>`,
    ],
    [
      `a column beside one with "${words}"`,
      `<article><h1>Tides</h1>${line(0)}${prose}<div><div><h4>${words}</h4><h5><a href="/1">menu of the harbour</a></h5></div><div>${line(1)}</div></div>${line(2)}${prose}</article>`,
    ],
  ]),
  [
    'the first and the last part, whose only headings lead on',
    `<h1>Tides</h1><div class="body"><div class="opening"><h4><a href="/1">Line 0</a></h4>${line(1)}${line(2)}${prose}</div><div class="text">${line(3)}${prose}${prose}</div><div class="ending">${line(4)}${line(5)}<h4><a href="/2">Line 6</a></h4></div></div>`,
  ],
  [
    'a text above what others read, where a line says how that is found out',
    `<h1>Tides</h1><div>${line(0)}${prose}</div><div><h3>Popular now</h3><div>${prose.slice(3, 129)}</div><h4><a href="/1">menu</a></h4></div>`,
  ],
  [
    'a text above stories with an excerpt and their author',
    `<h1>Tides</h1><div>${line(0)}${prose}</div><div><h3>Related stories</h3>${`<div><h4><a href="/1">menu</a></h4>${prose.slice(0, prose.length / 5)}<p>By Ann Lee, who has written about the coast and its people for years</p></div>`.repeat(3)}</div>`,
  ],
  [
    'a text above the column that it is from',
    `<h1>Tides</h1><div>${line(0)}${prose}</div><div><div><h2>More from <a href="/1">menu</a></h2></div><div>${prose.slice(0, 130)}<a href="/2">menu</a></div></div>`,
  ],
  [
    'what several people say, below their linked names',
    `<main><h1>Tides</h1><div class="intro">${line(0)}</div>${['ann', 'bo', 'cy'].map((it, i) => `<div class="answer answer-${it}"><h3><a href="/${it}">Line ${i + 1}</a></h3>${i === 1 ? prose : prose.slice(0, 130)}</div>`).join('')}</main>`,
  ],
  [
    'a chapter with a card beside the article',
    `<main><article><h1>Tides</h1>${line(0)}${prose}${prose}</article><section><h2>Line 1</h2>${line(2)}${line(3)}${line(4)}<article><a href="/1"><h3>Line 5</h3></a></article></section></main>`,
  ],
  [
    'corrections and who paid for it in the foot of an article',
    `<main><article><h1>Tides</h1><div>${line(0)}${prose}</div><footer class="article-footer"><p>Line 1 was paid for by the <a href="https://fund.example">Fund for Lakes</a>.</p><p>Line 2, on <a href="https://lake.example">the lake</a>, was wrong.</p></footer><footer class="post-footer">Posted in <a href="/sea">menu</a></footer></article></main>`,
  ],
  [
    'a short note between two parts',
    `<main><article><h1>Tides</h1><div class="body">${line(0)}${prose}</div><aside><p>Line 1</p></aside><div class="body">${line(2)}</div><aside><a href="/1">menu</a></aside><div class="body">${line(3)}</div></article></main>`,
  ],
  [
    'a transcript whose sentences are buttons',
    `<main><h1>Tides</h1>${line(0)}<div>${[1, 2, 3].map((it) => `<button>${line(it).slice(3, -4)}</button>`).join('')}</div><div><button>menu</button><button>menu</button><button>menu</button></div></main>`,
  ],
  [
    'what a letter says first, in a box of its own',
    `<div><p>menu</p></div><div><a href="/">menu</a></div><div><table cellpadding="0"><tr><td>Put off: Line 0!</td></tr></table><table cellpadding="0"><tr><td><h1>Tides</h1>${line(1)}${prose}</td></tr></table></div>`,
  ],
  [
    'the button of a letter, in a row of its own',
    `<table><tr><td><h1>Tides</h1>${line(0)}${prose}</td></tr><tr><td><a href="/1">Line 1</a></td></tr><tr><td>${line(2)}</td></tr></table>`,
  ],
])('%s: all of the text is kept in its order, and nothing else', (_, body) => {
  // The body goes in without the header and the article that extract would add, so each case
  // brings its own menus and its own frame.
  const { html } = extractArticle(`<title>Tides</title>${body}`, 'https://site.example/one')!
  const lines = body.match(/Line \d/g)!
  // Order counts: a chapter moved below a later one fails, as does a line that comes twice.
  // Attributes are searched, too, not just the words that one sees.
  expect(html.match(/Line \d|menu/g)).toEqual(lines)
})

test('an old site whose name stands above its menu is no table', () => {
  // The first row spans both columns as the heading of a real table might, but the cells below
  // hold a menu beside the whole text.
  const head =
    '<tr><td colspan="2">Harbour Society</td></tr><tr><td>Menu</td><td>The storm</td></tr>'
  const menu = '<td><a href="/">Home</a><br><a href="/boats">Boats</a></td>'
  const html = extract(`<table>${head}<tr>${menu}<td>${prose}${prose}${prose}</td></tr></table>`)
  // Both the frame and the menu must go. The capital keeps "Boats" apart from the boats in the
  // prose.
  expect(html).not.toMatch(/<table|Boats/)
})

test('words stay apart where only an element with a space parts them', () => {
  // Coloured code often has even its blanks in elements of their own. To drop such an element as
  // empty would glue "High" to "water" and take the indentation from the code, where two of them
  // stand for two blanks.
  const space = '<span class="w"> </span>'
  const html = extract(`<p>High<a> </a>water</p><pre>if x:\n${space}${space}tide<b>()</b></pre>`)
  expect(html).toContain('<p>High water</p><pre>if x:\n  tide<b>()</b></pre>')
})

// Counterpart of the old site above: these tables, too, have cells with several paragraphs, and
// one has a row across both columns, but they are real ones and have to stay.
test.each([
  ['a menu for two days', '<tr><td>Monday</td><td>Tuesday</td></tr>'],
  [
    'a law beside its draft',
    '<tr><td colspan="2">Kitchens Act</td></tr><tr><td><b>The law in force until the end of May</b></td><td>Tuesday</td></tr>',
  ],
])('%s is a table, whatever its cells hold', (_, head) => {
  const dishes = '<td><p>Soup</p><p>Pie</p><p>Plums</p></td>'
  const html = extract(`${prose}<table>${head}<tr>${dishes}${dishes}</tr></table>`)
  expect(html).toMatch(/<table>.*Tuesday<\/td>/)
})

/**
 * The width of the second heading is given by an aria attribute here, and the test expects it as
 * the colspan of a real cell.
 */
const columns =
  '<div role="row"><b role="columnheader">Day</b><b role="columnheader" aria-colspan="2">High</b></div>'
/**
 * The cells aren't children of their row but lie one element deeper, with a blank between them.
 * Neither that element nor the blank is to turn up in the row of the table.
 */
const day =
  '<div role="row"><i><span role="rowheader">May 1</span> <span role="cell">4:10</span></i></div>'
const pictureCells = '<div role="gridcell"><img src="a.png"></div>'.repeat(2)

// In the first case each word of the rows has a cell, so the boxes become a table, and the line
// above the rows moves in front of it. In the second, "Also" has no cell and would have no place
// in a table, so the row stays as plain words. In the third, cells with nothing but pictures
// become paragraphs.
test.each([
  [
    'a table made of boxes is one',
    `<div role="table"><p>Tides</p><div role="rowgroup">${columns}</div><div role="rowgroup">${day}</div></div>`,
    '<p>Tides</p><table><tr><th>Day</th><th colspan="2">High</th></tr><tr><th>May 1</th><td>4:10</td></tr></table>',
  ],
  [
    'words beside the cells of such a table stay',
    `<div role="table">${day}<div role="row">Also <span role="cell">May 2</span></div></div>`,
    'Also <span>May 2</span>',
  ],
  [
    'pictures in a grid stay as large as they are',
    `<div role="grid"><div role="row">${pictureCells}</div></div>`,
    '<p><img src="https://site.example/posts/a.png"></p><p><img',
  ],
])('%s', (_, boxes, expected) => {
  // The expected piece is compared letter by letter, so a stray blank or attribute in it fails.
  // Pictures have full addresses: "a.png" on the page "/posts/one" becomes "/posts/a.png".
  expect(extract(prose + boxes + prose)).toContain(expected)
})

// The list itself goes, and with it a heading that says nothing but "contents", also in German.
// Other words beside it belong to the text and stay. In the last case "Contents" stays as well,
// where a video stands below it.
test.each([
  ['<p>Table of Contents</p>', ''],
  ['<h2>Inhalt:</h2>', ''],
  ['<h2>Before you go</h2>', 'Before you go'],
  ['<b>Serves 4</b>', 'Serves 4'],
  ['<h2>Contents</h2><video src="a.mp4"></video>', 'Contents'],
])('beside a list of contents, %s leaves "%s"', (beside, left) => {
  const html = extract(
    `${prose}<div>${beside}<nav><a href="#a">First</a></nav></div><h3 id="a">Last</h3>${prose}`,
  )
  // Finds what was left between the two blocks of prose: it starts after the first paragraph that
  // isn't followed by another of its kind, and ends before the heading. If there is no such place,
  // exec gives null and taking it apart throws.
  const [, between = ''] = /boats begin to turn\.<\/p>(?!<p>Whoever)(.*?)<h3/.exec(html)!
  expect(between.replace(/<[^>]+>/g, '')).toBe(left)
})

test('a poem whose lines have a box each keeps its stanzas', () => {
  const stanza = '<div>Grey the water</div><div>grey the gull</div>'
  // The box between the two stanzas holds nothing but a break, and dropping it as empty would join
  // them.
  const html = extract(`${stanza}<div><br></div>${stanza}`)
  expect(html).toMatch(/gull<\/p><br><p>Grey/)
})

// The place that "#cost" means can be an old named anchor, an empty element with the id before the
// heading, or an anchor whose id has a prefix. In the last case the link has to be changed to the
// full id: "#cost" becomes "#user-content-cost".
test.each([
  ['<a name="cost"></a><h2>Cost</h2>', 'cost'],
  ['<span id="cost"></span><h2>Cost</h2>', 'cost'],
  ['<h2>Cost<a id="user-content-cost"></a></h2>', 'user-content-cost'],
])('a link within the page leads to %s', (target, id) => {
  const html = extract(`<p>See <a href="#cost">the cost</a>.</p>${prose}${target}${prose}`)
  expect(html).toContain(`<a href="#${id}">`)
  // Either attribute will do, as a browser finds an anchor by both. The ids go into the pattern as
  // they are, so a new one with signs that mean something there would need escaping.
  expect(html).toMatch(new RegExp(`(id|name)="${id}"`))
})

// Signs that remarks are the point of a page: several boxes of the same kind, data that calls the
// page one of questions and answers, or a heading that counts the answers. In other tests, where
// comments stand below an article, they are left out.
test.each([
  [
    'remarks that each have a box',
    `<div class="comment-container">A chart ${prose}</div>`.repeat(3),
  ],
  [
    'comments on a page that says so',
    `<script type="application/ld+json">{"@type":"QAPage"}</script>${prose}${prose}<div id="comments">A chart ${prose}</div>`,
  ],
  ['answers to a question', `<h2>2 Antworten</h2><div><div>A chart ${prose}</div></div>`],
])('%s are the text of a thread', (_, thread) => {
  expect(extract(`<h1>Tides</h1><p>Who knows the tide?</p>${thread}`)).toContain('A chart')
})

test.each(['<h1>Tides</h1>', '<div><div><h1>Tides</h1></div></div>'])(
  'a main part that holds only the paragraphs is read with what stands beside it, from %s on',
  (headline) => {
    const { html } = extractArticle(
      `<title>Tides</title><div><p>menu ${prose}</p>${headline}<div>Line 0 ${prose}</div><div role="main">${prose}<p>Line 1</p></div><div><h2>Line 2</h2>${prose}</div></div>`,
      'https://site.example/posts/one',
    )!
    expect(html.match(/menu|Line \d/g)).toEqual(['Line 0', 'Line 1', 'Line 2'])
  },
)

test('what leads elsewhere above the headline is left out, however much it is', () => {
  // Forty boxes, each with words outside the link as well, so the menu is long and doesn't consist
  // of links alone.
  const menu = `<div>${'<div><a href="/1">menu and more</a> from the harbour today</div>'.repeat(40)}</div>`
  const { html } = extractArticle(
    `<title>Tides</title><div>${menu}<img src="a.png"><p>Line 0</p><div><h1>Tides</h1><p>Line 1</p>${prose}</div></div>`,
    'https://site.example/posts/one',
  )!
  expect(html.match(/menu|a\.png|Line \d/g)).toEqual(['a.png', 'Line 0', 'Line 1'])
})

/**
 * Puts a link to another page into parts that must be kept, so having one can't be a reason to
 * drop them.
 */
const guide = '<a href="/guide">the guide to the shore</a>'

// Counterparts of the menu above: they stand over a heading and lead elsewhere, but hold an
// address for questions, stories, a credit or a sentence. In two of them the first marker is in an
// attribute, the description of the photo or the title of the video, which therefore has to come
// through.
test.each([
  [
    'who to ask, above the first chapter',
    `<div>Line 0: <a href="mailto:ann@site.example">ann@site.example</a></div><h1>Line 1</h1>${prose}<h1>Line 2</h1>${prose}`,
  ],
  [
    'the stories of a letter',
    `<div><div><h3>Line 0</h3><p>It came late. ${guide}</p></div><div><h3>Line 1</h3><p>It fell. ${guide}</p></div><div><h1>Line 2</h1>${prose}</div></div>`,
  ],
  [
    'a programme whose last chapter repeats the title',
    `<div><h2>Line 0</h2><ul><li>At six: ${guide}</li></ul></div><div><h2>Line 1</h2><ul><li>At ten: ${guide}</li></ul></div><h2>Tides</h2>${prose}`,
  ],
  [
    'a photo with its credit',
    `<figure><img src="a.png" alt="Line 0"><figcaption>Line 1 <a href="/ann">Ann Lee</a></figcaption></figure><h1>Tides</h1>${prose}`,
  ],
  [
    'a video and where else it is shown',
    `<div><video src="a.mp4" title="Line 0"></video><a href="https://video.example/1">Line 1</a></div><h1>Tides</h1>${prose}`,
  ],
  ['a paragraph', `<p>Line 0 is in ${guide}.</p><h1>Tides</h1>${prose}`],
])('%s: kept, though it stands above a heading and leads elsewhere', (_, body) => {
  const { html } = extractArticle(`<title>Tides</title>${body}`, 'https://site.example/one')!
  expect(html.match(/Line \d/g)).toEqual(body.match(/Line \d/g))
})

// The names are data, too: the test looks for "box" in them to choose the opening, so rewording
// one can change what it builds.
test.each([
  'a live report has an article for each post',
  'a live report has its first post in a box of its own',
])('%s', (name) => {
  // The heading leads to an address below the page's own, "/live/tides/First" below "/live/tides",
  // whereas the story at the end leads to "/boats".
  const post = (words: string) =>
    `<article><h2><a href="/live/tides/${words}">${words}</a></h2>${prose}</article>`
  const lead = name.includes('box')
    ? '<div><h1>Tides</h1></div>'
    : `<article><h1>Tides</h1>${prose}</article>`
  const page = `<title>Tides</title><main>${lead}<div><div>${post('First')}</div>${post('Second')}</div><article><h2><a href="/boats">menu</a></h2></article></main>`
  const { html } = extractArticle(page, 'https://site.example/live/tides')!
  // The address has the word in it as well, so the heading must come back without its link, or
  // "First" would be found twice.
  expect(html.match(/First|Second/g)).toEqual(['First', 'Second'])
})

test('a table below an article is kept, though its names lead elsewhere', () => {
  const row = (club: string, points: number) =>
    `<tr><td><a href="/clubs/1">${club}</a></td><td>${points}</td></tr>`
  const table = `<section><h2>Standings</h2><table><tr><th>Club</th><th>Points</th></tr>${row('Pier United', 21)}${row('Quay Rovers', 18)}</table></section>`
  const page = `<title>Tides</title><main><article><h1>Tides</h1>${prose}</article>${table}<section><h2>Most read</h2>${list}</section></main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  // Names and numbers in this order show that each row is whole, not just that the heading stayed.
  expect(html).toMatch(/Standings.*Pier.*21.*Quay.*18/s)
  expect(html).not.toContain('A chart')
})

// The same class stands for two things: paragraphs that are meant for subscribers, and an offer in
// their place. The first has to stay and the second must go, so the name "paywall" can't decide.
test.each([
  ['papers mark what only some may read', prose.slice(0, prose.length / 2.5), true],
  ['papers sell what only some may read', '<p><a href="/buy">Buy the rest</a></p>', false],
])('%s', (_, words, isKept) => {
  const link = '<a href="/report">as the harbour said in its report</a>'
  // Puts a link before each "because", so the text can't be told from the offer by having none.
  // The first case has 655 / 2.5 = 262 letters with their tags, which is two paragraphs and so two
  // links; the offer lacks the word and stays as it is.
  const part = `<div class="paywall">${words.replaceAll('because', `${link}, because`)}</div>`
  const { html } = extractArticle(
    `<title>Tides</title><main><h1>Tides</h1>${prose}${prose}${part}</main>`,
    'https://site.example/posts/one',
  )!
  expect(/report|Buy/.test(html)).toBe(isKept)
})

// Both stand in a box with the same class as the chapters and have a linked heading. What sets
// them apart is their length: five paragraphs against one sentence, as a card has for an excerpt.
test.each([
  [
    'a chapter whose heading leads on',
    `<div class="story"><h2><a href="/1">First</a></h2>${prose}</div>`,
    true,
  ],
  [
    'a card of the same builder',
    '<div class="story"><h2><a href="/1">First</a></h2><p>Whoever lives by the shore knows the tide, as we all do who read this.</p></div>',
    false,
  ],
])('%s stands above one whose heading does not', (_, chapter, isKept) => {
  const page = `<title>Tides</title><main><h1>Tides</h1><div>${chapter}<div class="story"><h2>Second</h2>${prose}</div><div class="story"><h2>Third</h2>${prose}</div></div></main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html.match(/First|Second|Third/g)).toEqual([
    ...(isKept ? ['First'] : []),
    'Second',
    'Third',
  ])
})

/**
 * The picture leads to the same address as "Next" in the table below, so a click on it turns the
 * page, as is common for comics.
 */
const comic = '<a href="/comic/boats/"><img src="a.png"></a>'
const turns =
  '<table><tr><td><a href="/comic/nets/">Prev</a></td><td><a href="/comic/boats/">Next</a></td></tr></table>'
/**
 * What is said below the picture. It has the page's title as its heading and more words, so it
 * could pass for the whole text.
 */
const note = '<article><h2>Tides</h2><p>Sorry that it is late. I was ill.</p></article>'

// Pictures that are what the page is for, though they have hardly any words. Most lead to the page
// after this one, as "/comic/42" does from "/comic/41/", to their own file, or nowhere; others
// stand beside links for turning pages or above a credit.
test.each([
  ['a comic that leads to the next one', `<div><div>${comic}</div>${turns}</div>${note}`],
  ['a comic above such links', `<div><img src="a.png">${turns}</div>${note}`],
  ['a comic above the main part', `<div>${comic}<nav>${turns}</nav></div><main>${note}</main>`],
  [
    'a photo that leads to the one with the next number',
    `<div><a href="/comic/42"><img src="a.png"></a></div>${note}`,
  ],
  [
    'a photo above the main part',
    `<div><img class="wp-post-image" src="a.png"></div><main>${note}</main>`,
  ],
  [
    'a photo whose credit leads elsewhere',
    `<figure><img src="a.png"><figcaption>By <a href="/ann">Ann Lee</a></figcaption></figure>${note}`,
  ],
  [
    'a photo that leads to all of it',
    `<div><a href="/whole.png"><img src="a.png"></a></div>${note}`,
  ],
])('%s is the text, not what stands around it', (_, body) => {
  // The logo is a picture in a link as well, but leads to the start page; its name has "menu" in
  // it, so it would show up if it were kept.
  const site = '<header><a href="/"><img src="menu.png"></a></header>'
  const { html } = extractArticle(
    `<title>Tides</title>${site}<div>${body}</div>`,
    'https://site.example/comic/41/',
  )!
  expect(html.match(/a\.png|Sorry|menu|Prev|Next/g)).toEqual(['a.png', 'Sorry'])
})

// Pictures above a text that lead away from it: to both neighbours, to the page before, to a shop,
// or to "/comic/7", which isn't next to 41. In the table above, a single picture that led to
// number 42 was the text, so the number alone can turn the result.
test.each([
  [
    'small pictures of the pages before and after',
    '<div><a rel="prev" href="/comic/40"><img src="menu.png"></a><a rel="next" href="/comic/42"><img src="menu.png"></a></div>',
  ],
  [
    'the page before',
    '<div><a href="/comic/40"><img src="menu.png"></a><a href="/comic/40">Previous</a></div>',
  ],
  ['a banner', '<div><a href="/shop"><img src="menu.png"></a></div>'],
  ['a banner for one of its pages', '<div><a href="/comic/7"><img src="menu.png"></a></div>'],
  [
    'a card above the main part',
    '<div><div><figure><img src="menu.png"></figure></div><h3><a href="/boats">menu</a></h3></div>',
  ],
])('%s: left out, though it is a picture above the text', (_, box) => {
  const page = `<title>Tides</title><div>${box}<main><article><h1>Tides</h1>${prose}</article></main></div>`
  expect(extractArticle(page, 'https://site.example/comic/41')!.html).not.toContain('menu')
})

test('a short list of chapters below a cover is kept, also where one is called "Next steps"', () => {
  const chapters = ['First', 'Next steps'].map((it) => `<li><a href="/${it}">${it}</a></li>`)
  const page = `<title>Tides</title><img src="a.png"><ul>${chapters.join('')}</ul>`
  const { html } = extractArticle(page, 'https://site.example/tides')!
  // Each name is in its address, too, so it is counted just where it follows the end of a tag.
  // "Next steps" begins like a link to the next page and still has to stay.
  expect(html.match(/a\.png|(?<=>)(First|Next steps)/g)).toEqual(['a.png', 'First', 'Next steps'])
})

const forms = (address: (name: string) => string) =>
  `<h2>Forms</h2><ul><li><a href="${address('1')}">The form</a></li><li><a href="${address('2')}">Its annex</a></li></ul>`
/**
 * The whole entry is the link, with no words beside it, as in a site's list of stories.
 */
const listOf = (...items: string[]) =>
  `<ul>${items.map((it, at) => `<li><a href="/more/${at}">${it}</a></li>`).join('')}</ul>`
/**
 * Serves for the talks of a programme and, in the table after that, for news of the day; the
 * difference lies in the times and the names.
 */
const talk = (time: string, name: string) =>
  `<article><p>${time}</p><h3><a href="/talks/${name}">${name}</a></h3><p>Room 2</p></article>`

// Mostly lists of links that still say something about the page: files to fetch, dates, prices,
// talks. An address can show a file by its ending, even with a query after it, or by a path with
// "downloads". The words looked for are mostly from the last entry, so a list cut short fails.
test.each([
  ['files', forms((it) => `/form${it}.pdf?__blob=publicationFile`), 'Its annex'],
  ['files with a number', forms((it) => `/downloads/file/${it}/form`), 'Its annex'],
  [
    'when a play is on',
    `<h2>Dates</h2>${listOf('Fri 15 January 19:30 Main stage Tickets', 'Sat 16 January 16:00 Studio Tickets')}`,
    'Studio',
  ],
  ['prices', `<h2>Tickets</h2>${listOf('Adults €40', 'Children €20')}`, 'Children'],
  ['talks', `<h2>Talks</h2>${talk('10:30', 'Nets')}${talk('14:00', 'Boats')}`, 'Boats'],
  [
    'a warning',
    '<div class="alert">Recalled: stop using it. <a href="/recall">Why</a></div>',
    'Recalled',
  ],
])('%s beside a text are kept, though they lead on', (_, box, words) => {
  const text = `<h1>Tides</h1><div>${prose}</div>`
  // Here the section stands beside an article; in the next page it follows the text directly
  // within the main part. Both must give the same, as not each site marks its article.
  const beside = `<title>Tides</title><main><article>${text}</article><section>${box}</section></main>`
  const below = `<title>Tides</title><main>${text}<section>${box}</section></main>`
  for (const page of [beside, below]) {
    expect(extractArticle(page, 'https://site.example/posts/one')!.html).toContain(words)
  }
})

// Built like the lists just above, but about other things. Dates alone don't save a list: "5 March
// 2027 Harbour choir" goes, while a play with its hour and stage stays. The talks run from 10:30
// on to 14:00, the news from 14:32 back to 9:05.
test.each([
  [
    'its latest stories',
    listOf(
      '4 March 2027 Fire in the harbour of Westhaven',
      '3 March 2027 The train to the coast stands still',
    ),
  ],
  ['other events', listOf('4 March 2027 Fire drill', '5 March 2027 Harbour choir')],
  ['its news of today', `${talk('14:32', 'Fire')}${talk('9:05', 'Snow')}`],
  ['a line about itself', '<div role="alert">This site needs a newer browser.</div>'],
])('what a site has there is left out: %s', (_, box) => {
  const page = `<title>Tides</title><main><article><h1>Tides</h1>${prose}</article><section>${box}</section></main>`
  // Each case holds one of the two, so the pattern fits them all; a new case needs one of these
  // words or proves nothing.
  expect(extractArticle(page, 'https://site.example/posts/one')!.html).not.toMatch(
    /Fire|newer browser/,
  )
})

// Parts that a page shows once their name is clicked, hidden by aria-hidden, the hidden attribute
// or a style. The name can be a button, a box with the role of one, or plain bold words. In the
// last case a folded part of the same class, with prose in it, stands before the links.
test.each([
  ['<button class="accordion__header">Forms</button>', 'aria-hidden="true"'],
  ['<div role="heading"><div role="button">Forms</div></div>', 'hidden'],
  ['<div><div role="heading"><div role="button">Forms</div></div></div>', 'style="display: none"'],
  [
    `<b>Hours</b><div class="folded" hidden>${prose}</div><b>Forms</b>`,
    'class="folded" style="display: none"',
  ],
])('a folded part of links is kept with its name: %s', (opener, hiding) => {
  // What is folded is the same list of links that is dropped elsewhere below "Read more" or beside
  // the button "Sections"; here it has to stay, and below its name.
  const page = `<title>Tides</title><main><h1>Tides</h1>${prose}<div>${opener}<div ${hiding}>${list}</div></div></main>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html).toMatch(/Forms.*A chart/s)
})

// A button for tickets and a form belong to what the letter is about, a way to more walks or to
// the news doesn't. The class "button" occurs on both sides, so it can't decide.
test.each([
  ['<a class="button" href="https://tickets.example/1">Register</a>', true],
  ['<a href="/form.pdf">Form</a>', true],
  ['<a href="/walks">All walks</a>', false],
  ['<a class="button" href="/news">Subscribe to our news</a>', false],
])('a letter ends with what it is about: %s', (end, isKept) => {
  // The text has no link of its own, so "href=" in the result can come from the end alone.
  const text = `<div class="text"><h1>Spring walk</h1>${prose}</div>`
  const page = `<title>Spring walk</title><body>${text}<div class="end">${end}</div></body>`
  const { html } = extractArticle(page, 'https://site.example/posts/one')!
  expect(html.includes('href=')).toBe(isKept)
})
