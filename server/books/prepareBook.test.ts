/*
 * Runs small books built in memory through prepareBook and compares what comes out with short
 * expected texts. Each case is a TestBook, which prepare packs first, or a Buffer that is packed
 * already. Books are damaged in two ways: a spoil callback changes the named contents that go into
 * the archive, while editDirectory changes bytes of the finished ZIP. The first table checks
 * results, the second the reasons for refusing a book, the third text encodings, and the last
 * calls countTopLevelNodes directly.
 */
import { expect, test } from 'vitest'
import { bodyOf } from './importEpub'
import { countTopLevelNodes, prepareBook } from './prepareBook'
import { chapter, linkTo, packBook, type TestBook } from './testBook'

/**
 * Flattens the result of prepareBook into strings and short lists, so that a case can state what
 * it expects in one line. Hashes, marks for apps and repeated selectors are taken out here; a
 * change to how prepareBook writes these must be matched here, or many cases fail at once.
 */
function prepare(book: TestBook | Buffer) {
  const bytes = Buffer.isBuffer(book) ? book : packBook(book)
  // With an empty server address and the key "key", a sound's address comes out as
  // /ombrel/pcei/key/a%20gull.mp3. Pictures still show their plain path, such as 1.jpg, because
  // prepareBook writes a chapter's bytes before it puts the full addresses of pictures into the
  // same elements.
  const { files, spine, fields, missingChapterCount } = prepareBook({
    bytes,
    serverAddress: '',
    pictureKey: 'key',
  })
  // Shared by all calls of number within one prepare, so a class has the same number in the bodies
  // and in the sheets. It starts empty for each book.
  const names: string[] = []
  // Names from nameOwnStyles end in ten hex digits of a hash over the style's text. Expected
  // values would have to change with every space in a style, so each hash becomes its rank of
  // first appearance: the first one met turns into own-1, the next new one into own-2, and a
  // repeated one keeps its number.
  const number = (text: string) =>
    text.replace(/own-(\w{10})/g, (name) => {
      // A name is added just the first time, since its index in the list is its number.
      names.push(...(names.includes(name) ? [] : [name]))
      return `own-${names.indexOf(name) + 1}`
    })
  // Follows the reading order and not the order of files. Chapters that were reached only through
  // links or the contents stand at the end of the spine, which is why a linked note shows up as
  // the last body. A spine id without a file would throw here and fail the case.
  const chapters = spine.map((id) => files.find(({ chunk }) => chunk.internal_id === id)!.bytes)
  // The order of fields matters: bodies are numbered before css, so numbers follow the text even
  // where a case checks css alone. In css, numbering must also come before the collapsing of
  // repeats: the rule is written with its class four times to outweigh the sheets, and
  // .own-1.own-1.own-1.own-1 is cut to .own-1. The direction is found only on a body without an
  // id, as prepareChapter writes the id ahead of dir. A contents entry of level 3 is shown with "-
  // - " before its title.
  return {
    title: fields.title,
    author: fields.author,
    summary: fields.summary,
    publishedDate: fields.published_date,
    bodies: chapters.map((bytes) => number(bodyOf(bytes)).replace(/ data-qv-[\w-]+="[^"]*"/g, '')),
    directions: chapters.map((bytes) => /<body dir="(\w+)"/.exec(`${Buffer.from(bytes)}`)?.[1]),
    sheets: files.filter(({ chunk }) => chunk.type === 'STYLE').map(({ chunk }) => chunk.filename),
    css: files.flatMap(({ chunk, bytes }) =>
      chunk.type === 'STYLE'
        ? number(`${Buffer.from(bytes)}`).replace(/(\.own-\d+)\1+/g, '$1')
        : [],
    ),
    toc: fields.source_specific_data?.epub?.toc?.map(
      ({ title, level, href }) => `${'- '.repeat(level - 1)}${title}: ${href}`,
    ),
    missingChapterCount,
  }
}

/**
 * For cases about the markup of a single chapter, given as the whole text of the file, so it may
 * lack a head or a body.
 */
const one = (text: string): TestBook => ({ files: { 'a.xhtml': text } })
/** Only its head, which says that it is 300 by 100 pixels large. */
const PICTURE = Buffer.from('89504e470d0a1a0a0000000d494844520000012c0000006408', 'hex')
/**
 * The accents in the second name make cases that use it check the matching of names too: links to
 * it may be written as %C3%A9t%C3%A9.xhtml, yet must lead to the same file.
 */
const two = { 'a.xhtml': chapter('A'), 'été.xhtml': chapter('B') }

/** Changes the head of each file in the archive's directory. */
function editDirectory(zip: Buffer, edit: (head: Buffer) => void): Buffer {
  // These four bytes begin each entry of a ZIP's central directory. The search goes on one byte
  // after the last find, and ends when indexOf gives -1.
  for (let at = zip.indexOf('PK\x01\x02'); at >= 0; at = zip.indexOf('PK\x01\x02', at + 1)) {
    // A subarray shares its memory with the archive, so what edit writes lands in the ZIP itself.
    // Offsets count from the entry's signature: flags at 8, compression method at 10, unpacked
    // size at 24, and the file name from 46.
    edit(zip.subarray(at))
  }
  // This is the buffer that was passed in, changed in place; callers hand over a freshly packed
  // one, so no other case sees the change.
  return zip
}

/**
 * Gives a spoil callback that moves one file to another name. The package document goes on naming
 * the old path, so the book must either find the file under a similar name, as with the accents,
 * or count the chapter as missing.
 */
const rename =
  (from: string, to: string): TestBook['spoil'] =>
  (archive) => {
    // Must come before the delete, which would otherwise leave nothing to copy. The two names have
    // to differ, or the file is lost.
    archive[to] = archive[from]!
    delete archive[from]
  }

// Each row holds the end of the test's name, the book, and just those fields of prepare that the
// case is about. Numbers in the expected css can be worked out from the input: PICTURE is 300 by
// 100, so a height of 2em gives a width of calc(2em * 3), and a heading of 18pt beside a paragraph
// of 9pt becomes 2 times the reader's own size. Where css lists two sheets, the first is the
// linked a.css and the last holds the rules that chapters bring along.
test.each<[string, TestBook | Buffer, Partial<ReturnType<typeof prepare>>]>([
  [
    'names not marked as UTF-8',
    editDirectory(packBook({ files: two }), (head) => head.writeUInt16LE(0, 8)),
    { bodies: ['A', 'B'] },
  ],
  [
    'names in another case, with their accents apart',
    { files: two, spoil: rename('été.xhtml', 'ÉTÉ.xhtml'.normalize('NFD')) },
    { bodies: ['A', 'B'] },
  ],
  [
    'a chapter that is missing',
    { files: two, spoil: rename('a.xhtml', 'elsewhere') },
    { bodies: ['B'], missingChapterCount: 1 },
  ],
  [
    'a chapter that does not unpack',
    editDirectory(packBook({ files: two }), (head) => {
      // The name fills bytes 46 to 52, seven letters, so only the entry of a.xhtml is touched.
      // Method 99 is neither stored (0) nor deflated (8), so this chapter can't be unpacked. The
      // book must still open with B and count one chapter as missing, not be refused as a whole.
      if (head.toString('latin1', 46, 53) === 'a.xhtml') head.writeUInt16LE(99, 10)
    }),
    { bodies: ['B'], missingChapterCount: 1 },
  ],
  ['a chapter listed twice', { files: two, spine: ['a.xhtml', 'a.xhtml'] }, { bodies: ['A'] }],
  [
    'no container, prefixed elements and a bare "%"',
    {
      files: { '50% off.xhtml': chapter('A') },
      // Three oddities in one book: the file that points to the package document is gone, the
      // package's elements carry a prefix, and a path holds a percent sign that begins no escape.
      spoil: (archive) => {
        // Without the container, nothing states where the package document lies, and it has to be
        // found among the files of the archive.
        delete archive['META-INF/container.xml']
        // The lookahead leaves the element's name in place and puts opf: before it, after the
        // slash of an end tag: </manifest> becomes </opf:manifest>. As "item" also begins
        // "itemref", the entries of the spine are prefixed too. The second replacement turns
        // 50%25%20off.xhtml into "50% off.xhtml", which decodeURIComponent would refuse with an
        // error.
        archive['book.opf'] = String(archive['book.opf'])
          .replace(/<(\/?)(?=package|manifest|item|spine)/g, '<$1opf:')
          .replace('%25%20', '% ')
      },
    },
    { title: 'A book', bodies: ['A'] },
  ],
  [
    'empty elements',
    one(chapter('<a id="7" title="a/>b"/><div/><p>One<br/>two</p>', { head: '<script/>' })),
    { bodies: ['<a id="7" title="a/>b"></a><div></div><p>One<br>two</p>'] },
  ],
  [
    'a hidden list of its printed pages',
    one(chapter('A<nav hidden=""><a href="#p1">1</a></nav><aside hidden="">A note</aside>')),
    { bodies: ['A<aside hidden>A note</aside>'] },
  ],
  [
    'signs that only its styles raise',
    {
      files: {
        'a.xhtml': chapter(
          '1811<span class="n"><a href="#1">1</a></span> 10<b class="n">9</b> five<a epub:type="noteref" href="#2">2</a> <a epub:type="noteref" href="#3">самовар</a> <i>now</i>',
          { head: linkTo('a.css') },
        ),
        'a.css': 'sup, span.n, b.n, .x { vertical-align: super }',
      },
    },
    {
      bodies: [
        '1811<span><sup class="n"><a href="#1">1</a></sup></span> 10<b><sup class="n">9</sup></b> five<a epub:type="noteref" href="#2"><sup>2</sup></a> <a epub:type="noteref" href="#3">самовар</a> <i>now</i>',
      ],
    },
  ],
  [
    'lines that only its styles end',
    {
      files: {
        'a.xhtml': chapter(
          '<p><span class="l">we <i>stand</i></span> <span class="l">and wait</span><br/><b class="l">by</b> the sea <span class="l">now</span></p>' +
            '<h1><i>One</i><b><b>The sea</b></b></h1>' +
            '<pre><b class="l">a</b>\n<b class="l">b</b></pre>' +
            '<p><span class="l first"><b class="l">W</b></span>e <span style="display: block">go</span>.</p>',
          { head: `${linkTo('a.css')}<style>h1 > i { display: block }</style>` },
        ),
        'a.css': '.l { display: block } .l::before { float: left } p .first { float: left }',
      },
    },
    {
      bodies: [
        '<p><span class="l">we <i>stand</i><br></span> <span class="l">and wait</span><br><b class="l">by<br></b> the sea <br><span class="l">now</span></p>' +
          '<h1><i>One<br></i><b><b>The sea</b></b></h1>' +
          '<pre><b class="l">a</b>\n<b class="l">b</b></pre>' +
          '<p><span class="l first"><b class="l">W</b></span>e <br><span class="own-1">go<br></span>.</p>',
      ],
    },
  ],
  [
    'words that only its styles stress',
    {
      files: {
        'a.xhtml': chapter(
          '<h2><span class="b">A</span></h2><p>On <span class="i">Emma</span>, <i class="i">now</i> <span class="b i">both</span> <span class="v">2</span></p>',
          { head: linkTo('a.css') },
        ),
        'a.css': '.i { font-style: italic } span.b { font-weight: bold } p.v { font-weight: bold }',
      },
    },
    {
      bodies: [
        '<h2><span class="b">A</span></h2><p>On <span class="i"><i>Emma</i></span>, <i class="i">now</i> <span class="b i"><i><b>both</b></i></span> <span class="v">2</span></p>',
      ],
    },
  ],
  [
    'elements that say themselves how they look',
    one(
      chapter(
        '<p style="text-align: center; background: #fff">10<span style="vertical-align:super">16</span> <span style="text-decoration: line-through">$9</span> $8</p>' +
          '<p class="x" style="position:absolute; left:9px; width:40px; color:red">Placed</p><p style="a}b{">Odd</p><h2 style="display:none">Hidden</h2><p onclick="show(\'x\')">Answer</p><p id="x" style="display:none">Shown</p>',
      ),
    ),
    {
      bodies: [
        '<p class="own-1">10<span><sup class="own-2">16</sup></span> <span class="own-3"><s>$9</s></span> $8</p><p class="x own-4">Placed</p><p>Odd</p><h2 class="own-5">Hidden</h2><p onclick="show(\'x\')">Answer</p><p id="x">Shown</p>',
      ],
      css: [
        [
          '.own-1{text-align: center}',
          '.own-2{vertical-align:super}',
          '.own-3{text-decoration: line-through}',
          '.own-4{color:red}',
          '.own-5{display:none}',
        ]
          .map((rule) => `.epub-original-styles ${rule}`)
          .join('\n'),
      ],
    },
  ],
  [
    'the answers that only a script would open',
    {
      files: {
        'a.xhtml': chapter(
          `<p><a href="javascript:show('a')">One</a></p><p id="a" class="x">1</p><p onclick="show('b')">Two</p><p id="b" style="display:none">2</p><p><b onclick="this.nextElementSibling.style.display=''">Three</b><i class="x">3</i></p><p class="x">No answer</p>`,
          { head: linkTo('a.css') },
        ),
        'a.css': '.x { display: none }',
      },
    },
    {
      bodies: [
        `<p><a href="javascript:show('a')">One</a></p><p id="a" class="x own-1">1</p><p onclick="show('b')">Two</p><p id="b">2</p><p><b onclick="this.nextElementSibling.style.display=''">Three</b><i class="x own-1">3</i></p><p class="x">No answer</p>`,
      ],
      css: [
        '.epub-original-styles .x { display: none }',
        '.epub-original-styles .own-1{display:revert !important}',
      ],
    },
  ],
  [
    'pictures as high as a line',
    {
      files: {
        'a.xhtml': chapter(
          '<img class="f" src="1.png"/><img style="height: 2em" src="1.png"/><img height="12" src="1.png"/><img class="w" height="12" src="1.png"/><img width="9" height="9" src="1.png"/>',
          { head: linkTo('a.css') },
        ),
        'a.css': '.f { height: 1em; width: auto } .w { width: 50% }',
        '1.png': PICTURE,
      },
    },
    {
      css: [
        expect.anything(),
        [
          '.own-1{width:calc(1em * 3)}',
          '.own-2{height: 2em;width:calc(2em * 3)}',
          '.own-3{width:calc(12px * 3)}',
          '.own-4{width:9px}',
        ]
          .map((rule) => `.epub-original-styles ${rule}`)
          .join('\n'),
      ],
    },
  ],
  [
    'pages that its styles know by a class',
    {
      files: {
        'a.xhtml': chapter('A', { head: linkTo('a.css'), attributes: ' class="book dark"' }),
        'b.xhtml': chapter('B', { attributes: ' class="book"' }),
        'a.css': `.book { color: red; margin: 9em; font-size: 2em }
body.dark { background: #111 }
.dark > p { margin: 0 }
.light p { margin: 0 }`,
      },
    },
    {
      css: [
        `.epub-original-styles { color: red }
.epub-original-styles .book { color: red; margin: 9em; font-size: 2em }
.epub-original-styles.dark { background: #111 }
.epub-original-styles :is([data-chunk-filename="a.xhtml"]) { background: #111 }
.epub-original-styles .dark > p, .epub-original-styles :is([data-chunk-filename="a.xhtml"]) > p { margin: 0 }
.epub-original-styles .light p { margin: 0 }`,
      ],
    },
  ],
  [
    'letters of a fixed size',
    {
      files: {
        'a.xhtml': chapter(
          '<h1>The harbour</h1><p class="x Text">The boats lay <b>on the sand</b> until the water came.</p><p>A</p>',
          {
            head: `${linkTo('a.css')}<style>.Text { font-size: 9pt } @media print { .Text { font-size: 7pt } }</style>`,
          },
        ),
        'a.css': 'h1 { font-size: 18pt }',
      },
    },
    {
      css: [
        '.epub-original-styles h1 { font-size: calc(var(--reading-editable-font-size) * 2px) }',
        expect.stringContaining('{ font-size: calc(var(--reading-editable-font-size) * 1px) } @'),
      ],
    },
  ],
  ['no body', one('<?xml version="1.0"?><p>A</p>'), { bodies: ['<p>A</p>'] }],
  [
    'a false end of the body',
    one(chapter('A<!-- </body> --><script>"</body>"</script>B')),
    { bodies: ['AB'] },
  ],
  [
    'what only XML can say',
    one(`<!DOCTYPE html [<!ENTITY me "Ann">]>${chapter('&me; <![CDATA[a<b]]>')}`),
    { bodies: ['Ann a&lt;b'] },
  ],
  [
    'a formula with prefixes and fences',
    one(chapter('<m:math><m:mfenced><m:mi>a</m:mi><m:mi>b</m:mi></m:mfenced></m:math>')),
    { bodies: ['<math><mrow><mo>(</mo><mi>a</mi><mo>,</mo><mi>b</mi><mo>)</mo></mrow></math>'] },
  ],
  [
    'a drawing in the text',
    one(chapter('A<svg><svg><rect/></svg></svg>B')),
    { bodies: [expect.stringMatching(/^A<img src="data:image\/svg\+xml;[^>]*>B$/)] },
  ],
  [
    'a plate',
    {
      files: {
        'a.xhtml': chapter(
          '<svg id="7" viewBox="0 0 6 8"><title>One</title><image width="6" height="8" xlink:href="1.jpg"/></svg>',
        ),
        '1.jpg': '',
      },
    },
    { bodies: ['<img id="7" src="1.jpg">'] },
  ],
  [
    'pictures named in odd ways',
    { files: { 'a.xhtml': chapter("<img src='x/../P 1.PNG'/>"), 'p 1.png': '' } },
    { bodies: ['<img src="p%201.png">'] },
  ],
  [
    'a sound',
    {
      files: {
        'a.xhtml': chapter('<audio src="a%20gull.mp3"><p>No sound</p></audio>'),
        'a gull.mp3': 'x',
      },
    },
    { bodies: ['<video src="/ombrel/pcei/key/a%20gull.mp3" controls="controls"></video>'] },
  ],
  [
    'pictures in the reading order',
    { files: { 'x/1.jpg': '', 'x/2.svg': '<svg/>' }, spine: ['x/1.jpg', 'x/2.svg'] },
    { bodies: ['<img src="1.jpg">', '<img src="2.svg">'] },
  ],
  [
    'pages for readers without its pictures',
    {
      files: { '1.jpg': '', '2.jxl': '', 'a.xhtml': chapter('A'), 'b.xhtml': chapter('B') },
      spine: ['1.jpg', '2.jxl'],
      // Both pictures in the reading order name a chapter to show in their place. The JPEG is
      // expected to stay, without its fallback A, while the JXL gives way to B.
      spoil: (archive) => {
        // $& puts the matched id back and adds the attribute behind it. The pattern finds the
        // manifest's item and not the spine's reference, because idref="1.jpg" does not contain
        // id="1.jpg".
        archive['book.opf'] = String(archive['book.opf'])
          .replace('id="1.jpg"', '$& fallback="a.xhtml"')
          .replace('id="2.jxl"', '$& fallback="b.xhtml"')
      },
    },
    { bodies: ['<img src="1.jpg">', 'B'] },
  ],
  [
    'styles in the text',
    one(chapter('<style>[id]{x:y}</style>A', { head: '<style>body>p{x:y}</style>' })),
    {
      bodies: ['A'],
      css: [
        ['>p{x:y}', ' [id]{x:y}']
          .map((rule) => `.epub-original-styles :where([data-chunk-filename="a.xhtml"])${rule}`)
          .join('\n'),
      ],
    },
  ],
  [
    'text after the body',
    one('<html><body>A</body>B</html><body>C</body>'),
    { bodies: ['AB<div>C</div>'] },
  ],
  ['a title left open', one('<head><title>T</head><body>A</body>'), { bodies: ['A'] }],
  [
    'a head left open',
    one('<head><title>T</title><p>A</p>'),
    { bodies: [expect.stringContaining('<p>A</p>')] },
  ],
  ['a comment left open', one(chapter('A<!--<p>B</p>')), { bodies: ['A<p>B</p>'] }],
  [
    'quotes left open',
    one(chapter('<p id="a>A</p><p title="x > y">B</p><p id="c>C</p>')),
    { bodies: ['<p id="a">A</p><p title="x > y">B</p><p id="c">C</p>'] },
  ],
  [
    'plain text in the reading order',
    { files: { 'a.txt': 'A < B\n\nC' }, spine: ['a.txt'] },
    { bodies: ['<p>A &lt; B</p>\n<p>C</p>'] },
  ],
  [
    'an end of the body in an attribute',
    one(chapter('<a id="</body>"/>A')),
    { bodies: [expect.stringMatching(/A$/)] },
  ],
  [
    'thousands of elements left open',
    one(chapter(`${'<font>a'.repeat(6000)}End`)),
    { bodies: [expect.stringContaining('aEnd')] },
  ],
  [
    'notes outside the reading order',
    { files: { ...two, 'a.xhtml': chapter('<a href="été.xhtml"/>') }, spine: ['a.xhtml'] },
    { bodies: [expect.anything(), 'B'] },
  ],
  [
    'contents that name the wrong folder',
    {
      files: {
        'text/a.xhtml': chapter('A'),
        'nav.xhtml':
          '<nav><a href="a.xhtml">One</a><a href="http://b.example/a.xhtml">Far</a></nav>',
      },
    },
    { toc: ['One: text/a.xhtml'] },
  ],
  [
    'headings and no contents',
    {
      files: {
        'a.xhtml': chapter('<h2>One</h2>'),
        'b.xhtml': chapter('<p>By Ann</p>'),
        'c.xhtml': chapter('<h3>1<br/>The <i>sea</i></h3><h2>Two</h2>'),
      },
    },
    { toc: ['One: a.xhtml', '- 1 The sea: c.xhtml'] },
  ],
  ['no reading order', { files: two, spine: [] }, { bodies: ['A', 'B'] }],
  [
    'sheets that are linked, taken in, alternate and unused',
    {
      files: {
        'unused.css': '',
        'night.css': '',
        'late.css': '',
        'early.css': '@import url("base.css");',
        'base.css': '@import "early.css";',
        'a.xhtml': chapter('A', {
          head: linkTo('early.css') + linkTo('night.css', 'alternate stylesheet'),
        }),
        'b.xhtml': chapter('B', { head: linkTo('late.css') + linkTo('early.css') }),
      },
    },
    { sheets: ['base.css', 'early.css', 'late.css'] },
  ],
  [
    'landmarks before the contents',
    {
      files: {
        ...two,
        'nav.xhtml': chapter(`<nav epub:type="landmarks"><li><a href="a.xhtml">Start</a></li></nav>
<nav epub:type="toc"><li><p><a href="%C3%A9t%C3%A9.xhtml#x">Summer&nbsp;days</a></p></li></nav>`),
      },
    },
    { toc: ['Summer days: été.xhtml#x'] },
  ],
  [
    'parts whose headings have no links',
    {
      files: {
        ...two,
        'nav.xhtml': `<nav epub:type="toc"><ol>
<li><a href="a.xhtml">Preface</a></li>
<li><span>Part <i>One</i></span><ol><li><a href="%C3%A9t%C3%A9.xhtml">Summer</a></li></ol></li>
<li><span>Part Two</span></li></ol></nav>`,
      },
    },
    { toc: ['Preface: a.xhtml', 'Part One: été.xhtml', '- Summer: été.xhtml'] },
  ],
  [
    'parts of an older list that lead nowhere',
    {
      files: {
        ...two,
        'toc.ncx': `<navMap><navPoint><navLabel><text>Part One</text></navLabel>
<navPoint><navLabel><text>Chapter</text></navLabel><content src="a.xhtml"/></navPoint></navPoint></navMap>`,
      },
      // The outer navPoint has a label but no content element, so its entry is expected to borrow
      // a.xhtml from the chapter inside it, which stands one level deeper.
      spoil: (archive) => {
        // Gives the toc.ncx its proper media type, by which a package marks an older list of
        // contents. A string pattern replaces just the first match, so the word must not occur
        // earlier in the package document.
        archive['book.opf'] = String(archive['book.opf']).replace('undefined', 'x-dtbncx+xml')
      },
    },
    { toc: ['Part One: a.xhtml', '- Chapter: a.xhtml'] },
  ],
  [
    'several authors',
    { metadata: '<dc:creator>Ada</dc:creator><dc:creator>Lin</dc:creator>', files: two },
    { author: 'Ada, Lin' },
  ],
  [
    'a description in HTML',
    {
      metadata:
        '<dc:description>&lt;p&gt;Road &amp;amp; sea.&lt;/p&gt;&lt;p&gt;A &lt;i&gt;true&lt;/i&gt; story.&lt;/p&gt;</dc:description>',
      files: two,
    },
    { summary: 'Road & sea. A true story.' },
  ],
  [
    'a description in plain words',
    { metadata: '<dc:description>Fish &amp; chips, 1 &lt; 2</dc:description>', files: two },
    { summary: 'Fish & chips, 1 < 2' },
  ],
  [
    'a date that stands for none',
    { metadata: '<dc:date>0101-01-01T00:00:00+00:00</dc:date>', files: two },
    { publishedDate: null },
  ],
  [
    'such a date from a converter east of Greenwich',
    { metadata: '<dc:date>0100-12-31T23:00:00+00:00</dc:date>', files: two },
    { publishedDate: null },
  ],
  [
    'a language that runs from the right',
    {
      metadata: '<dc:language>he-IL</dc:language>',
      files: { ...two, 'c.xhtml': '<html dir="LTR"><body>C</body></html>' },
    },
    { directions: ['rtl', 'rtl', 'ltr'] },
  ],
])('a book with %s', (_, book, expected) => {
  // Fields that a row leaves out are not compared, but a list that it names must agree in length
  // as well. So bodies of ['A'] for a chapter listed twice also proves that there is no second
  // body.
  expect(prepare(book)).toMatchObject(expected)
})

// The first column serves both as the end of the test's name and as words that the error must
// contain. Cutting the archive after 200 bytes takes away its end, where a ZIP keeps its
// directory.
test.each<[string, TestBook | Buffer]>([
  ['damaged or cut short', packBook({ files: two }).subarray(0, 200)],
  [
    'too large',
    editDirectory(packBook({ files: two }), (head) => {
      // Every entry is marked as stored without compression and, with the next line, as
      // 200,000,000 bytes long. The data itself stays tiny, so the refusal rests on what the
      // directory claims.
      head.writeUInt16LE(0, 10)
      head.writeUInt32LE(2e8, 24)
    }),
  ],
  ['no text', { files: {} }],
  ['no EPUB', { files: two, spoil: rename('book.opf', 'notes.txt') }],
  [
    'copy-protected',
    { files: { ...two, 'META-INF/encryption.xml': '<enc:CipherReference URI="a.xhtml"/>' } },
  ],
])('a book is refused as %s', (reason, book) => {
  // The call is wrapped in a function so that expect can catch the error. A string given to
  // toThrow needs to be only a part of the message.
  expect(() => prepare(book)).toThrow(reason)
})

const utf16 = (text: string) => Buffer.from(text, 'utf16le')

// The UTF-16 rows cover a mark with the low byte first, the same with each pair swapped, and no
// mark at all. The last row keeps UTF-8 bytes under a false label: believing it would turn "Café"
// into "CafÃ©". Two labels occur twice, so the test's name also carries the row's index.
test.each<[string, (text: string) => Buffer]>([
  ['UTF-16', (text) => utf16(`\ufeff${text}`)],
  ['UTF-16', (text) => utf16(`\ufeff${text}`).swap16()],
  ['UTF-16LE', utf16],
  ['ISO-8859-1', (text) => Buffer.from(text, 'latin1')],
  // It names an encoding that it is no longer in.
  ['ISO-8859-1', (text) => Buffer.from(text)],
])('a book that says it is in %s is kept in UTF-8 (%#)', (encoding, encode) => {
  // The accents sit both in the title and in a chapter, so the package document and the text each
  // have to be decoded correctly.
  const book = prepare({
    title: 'Café',
    files: { 'a.xhtml': chapter('<p>Déjà vu</p>') },
    // Runs over the contents of the archive, so the package document and the container change
    // their encoding along with the chapter.
    spoil: (archive) => {
      for (const [path, text] of Object.entries(archive)) {
        // An XML declaration counts only at the very start of a file, so it goes before the text
        // and is encoded together with it; only a byte order mark may precede it.
        archive[path] = encode(`<?xml version="1.0" encoding="${encoding}"?>${text}`)
      }
    },
  })
  // The body must equal the paragraph alone, so neither the declaration nor a byte order mark may
  // leak into the chapter.
  expect(book).toMatchObject({ title: 'Café', bodies: ['<p>Déjà vu</p>'] })
})

// Each row gives two nodes, though often not by its nesting. Browsers move text or paragraphs that
// stray inside a table in front of it, let a p break out of an svg, and close an open link when
// another begins. In the third row "Before" and the moved "stray" join into one text node;
// counting them apart would give 3.
test.each([
  ['<p>One &amp; two</p>\nThree &amp; four', 2],
  ['<table>Stray<tr><td>Cell</td></tr></table>', 2],
  ['Before<table>stray<tr><td>Cell</td></tr></table>', 2],
  ['<table><tr><p>Stray</p><td>Cell</td></tr></table>', 2],
  ['<svg><p>Drawn</p></svg>', 2],
  ['<a href="#a">One<a href="#b">two</a></a>', 2],
])('the chapter %j has as many nodes as in a browser', (body, count) => {
  // prepareChapter stores this number as html_child_node_count, and apps find the same number of
  // nodes only if the text is sanitised and parsed as it will be on their page.
  expect(countTopLevelNodes(body)).toBe(count)
})
