/*
 * Each test wraps a few tags or fields in a minimal feed, runs the text through parseFeedText and
 * compares the posts that come back. Small helpers build the RSS, Atom and JSON wrappers, so a
 * case shows only the part it is about. One large table covers addresses, titles, texts, pictures
 * and dates of single entries, and the later tests need several entries at once, because identity,
 * the order of day and month, and days in addresses are settled by comparing posts. Expected posts
 * are partial, so fields that a case leaves out are not checked. The clock is the one thing a test
 * changes for others, and it is put back after each.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type FeedPost, identityOf, parseFeedText } from './parseFeedText'

// Runs after a failed test too. Without it the clock that one test freezes in 2027 would stay for
// the tests below, and parseFeedText reads the clock for posts without a usable date, for the
// limit on dates to come and for the order of day and month. With void the hook returns nothing.
afterEach(() => void vi.useRealTimers())

const url = 'https://site.example/feeds/all.xml'
/**
 * parseFeedText returns undefined for a text that is no feed. The exclamation mark only quiets the
 * type checker, so a fixture that cannot be read as a feed throws here and does not pass for a
 * feed without posts.
 */
const postsOf = (text: string) => parseFeedText({ text, url })!.posts

/**
 * Each argument is the inner XML of one item and goes in as it stands. A case must therefore
 * escape its markup or use CDATA itself, and may also send broken XML on purpose, as with the bare
 * bracket. The root declares the prefixes dc, atom, media and itunes for all items. The channel's
 * title "Site" matters as well: a post that has something to show, but neither a title nor words
 * nor a described photo, is expected to be called "Site".
 */
const rss = (...items: string[]) =>
  `<rss version="2.0" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:atom="http://www.w3.org/2005/Atom"
xmlns:media="http://search.yahoo.com/mrss/" xmlns:itunes="http://www.itunes.com/dtds/podcast-1.0.dtd"><channel><title>Site</title>${items.map((item) => `<item>${item}</item>`).join('')}</channel></rss>`
/**
 * The width of 20 is more than the 9 of the other picture in the case of a photo in two sizes,
 * where the wider one has to win. The description is put in unescaped: "Rain &amp; sea" in the
 * feed is read as "Rain & sea" for the title, and is escaped again when the picture is written
 * into the html.
 */
const photo = (address: string, alt = '') =>
  `<media:content url="${address}" type="image/png" medium="image" width="20"><media:description type="plain">${alt}</media:description></media:content>`
const atom = (entry: string, attributes = '') =>
  `<feed xmlns="http://www.w3.org/2005/Atom"${attributes}><author><name>Owner</name></author><entry>${entry}</entry></feed>`
/**
 * JSON.stringify does the escaping, so cases can write HTML with quotes and line breaks as plain
 * strings. With a single item its id always counts, since parseFeedText doubts ids only in feeds
 * of two or more entries. An item without a url thus gets the feed's address and a mark made from
 * its id.
 */
const json = (item: object) =>
  JSON.stringify({ version: 'https://jsonfeed.org/version/1.1', title: 'Site', items: [item] })
/**
 * Matches an address that parseFeedText had to mark: the given one, "#", and at least one more
 * character. The mark itself is a hash, which the cases need not repeat. The address is used as a
 * regular expression, so one with a question mark or brackets would have to be escaped first.
 */
const startsWith = (address: string) => expect.stringMatching(`^${address}#.`)

// A row holds the end of the test's name, the feed text and the fields expected of its only post.
// The place of added pictures and players in the html depends on the title: with one they come
// before the text, as in the sound with notes, and without one after it, as in the film with "The
// ferry". Documents come last either way. A row that seems to be about a picture may therefore
// change its result when a title is added or taken away. Rows made by map name their tuple type,
// since TypeScript would otherwise infer plain arrays.
test.each<[string, string, Partial<FeedPost>]>([
  [
    'no link',
    rss('<title>Hello</title><guid isPermaLink="false">1</guid><description>Text</description>'),
    { title: 'Hello', html: '<p>Text</p>', url: startsWith(url) },
  ],
  [
    'only an enclosure',
    rss('<itunes:title>One</itunes:title><enclosure url="/1.mp3"/>'),
    {
      title: 'One',
      url: startsWith('https://site.example/1.mp3'),
      html: '<video data-qv-sound="true" controls src="https://site.example/1.mp3"></video>',
    },
  ],
  [
    'a sound in two formats and its notes',
    rss(
      '<title>One</title><link>/</link><description>Notes</description><enclosure url="/1.mp3?a=1" type="audio/mpeg"/><enclosure url="/1.ogg"/>',
    ),
    {
      html: '<video data-qv-sound="true" controls src="https://site.example/1.mp3?a=1"></video><p>Notes</p>',
    },
  ],
  [
    'a sound that its notes play by way of another host',
    rss(
      '<title>One</title><description><![CDATA[<audio src="//a.b/x"></audio>]]></description><enclosure url="/1.mp3" type="audio/mpeg"/>',
    ),
    { html: '<video data-qv-sound="true" controls src="https://a.b/x"></video>' },
  ],
  [
    'a table made of boxes',
    rss(
      '<description><![CDATA[<div role="table"><div role="row"><b role="cell">Low</b><b role="cell">2:10</b></div></div>]]></description>',
    ),
    { html: expect.stringMatching(/<table><tr.*<td[^>]*>Low<\/td><td/) },
  ],
  [
    'a film, and the page of another',
    rss(
      '<description>The ferry</description><media:content url="/1" type="video/mp4" medium="video"/><media:content url="/watch" medium="video"/>',
    ),
    { html: '<p>The ferry</p><video controls src="https://site.example/1"></video>' },
  ],
  [
    'an attached document',
    json({
      id: '1',
      title: 'A',
      content_text: 'No. 1',
      attachments: ['/%E4/1.pdf', '//a.b/'].map((url) => ({ url, mime_type: 'application/pdf' })),
    }),
    {
      html: '<p>No. 1</p><p><a href="https://site.example/%E4/1.pdf">1.pdf</a></p><p><a href="https://a.b/">https://a.b/</a></p>',
    },
  ],
  [
    'no title',
    rss('<description>&lt;p>A short note&lt;/p></description>'),
    { title: 'A short note' },
  ],
  ['an id that is no address', json({ id: '7', title: 'A' }), { url: startsWith(url) }],
  [
    'a link that is a program',
    rss('<title>A</title><link>javascript:a()</link>'),
    { url: startsWith(url) },
  ],
  [
    'brackets in the title',
    rss('<title>Why Vec&lt;T&gt; grows</title>'),
    { title: 'Why Vec<T> grows' },
  ],
  ['a title escaped twice', rss('<title>Q &amp;amp; A</title>'), { title: 'Q & A' }],
  ['a title in a paragraph', atom('<title type="html">&lt;p>Hi&lt;/p></title>'), { title: 'Hi' }],
  [
    'a title about markup',
    atom('<title type="text">&lt;b>a&lt;/b></title>'),
    { title: '<b>a</b>' },
  ],
  ['plain text', atom('<content type="text">a&lt;b\nc</content>'), { html: '<p>a&lt;b<br>c</p>' }],
  [
    'plain paragraphs',
    json({ id: '1', content_text: '<b>\n\nc' }),
    { html: '<p>&lt;b&gt;</p>\n<p>c</p>' },
  ],
  [
    'addresses in plain text',
    json({
      id: '1',
      content_text: 'Glue: https://a.b/?x=1&y="2". (See http://a.b/Quay_(port), or http://.)',
    }),
    {
      html: '<p>Glue: <a href="https://a.b/?x=1&amp;y=">https://a.b/?x=1&amp;y=</a>&quot;2&quot;. (See <a href="http://a.b/Quay_(port)">http://a.b/Quay_(port)</a>, or http://.)</p>',
    },
  ],
  [
    'an author by address',
    rss('<title>A</title><author>a@b.example (Ann)</author>'),
    { author: 'Ann' },
  ],
  [
    'several authors, one of them twice',
    rss(
      `<title>A</title>${['Ann', 'Ben', 'Ann'].map((it) => `<dc:creator>${it}</dc:creator>`).join('')}`,
    ),
    { author: 'Ann, Ben' },
  ],
  [
    'several authors, each with an address',
    atom(
      '<title>A</title><author><name>Ann</name><uri>/a</uri></author><author><name>Ben</name></author>',
    ),
    { author: 'Ann, Ben' },
  ],
  ['only the author of the feed', atom('<title>A</title>'), { author: 'Owner' }],
  [
    'bases',
    atom(
      '<link href="post"/><content type="html" xml:base="media/">&lt;img src="a.png"></content>',
      ' xml:base="https://other.example/blog/"',
    ),
    {
      url: 'https://other.example/blog/post',
      html: '<img src="https://other.example/blog/media/a.png">',
    },
  ],
  [
    'stand-ins',
    rss(
      '<dc:title>A</dc:title><itunes:summary>B</itunes:summary><atom:updated>2020-01-02</atom:updated>',
    ),
    { title: 'A', html: '<p>B</p>', published: Date.UTC(2020, 0, 2) },
  ],
  [
    'an unknown time zone',
    rss('<title>A</title><pubDate>Do, 02 Jul 2020 12:00:00 CEST</pubDate>'),
    { published: new Date(2020, 6, 2, 12).getTime() },
  ],
  ['a bare bracket', rss('<title>1 < 2, a<b</title>'), { title: '1 < 2, a<b' }],
  ['tags named in the title', rss('<title>&lt;br> or &lt;/p></title>'), { title: '<br> or </p>' }],
  [
    'a neighbour that is cut off',
    rss('<title>A</title>', '<description><![CDATA[cut').replace(/cut.*/, ''),
    { title: 'A' },
  ],
  [
    'signs that the feed names itself',
    `<!DOCTYPE rss [<!ENTITY % a SYSTEM "a.ent"> %a; <!ENTITY me "Ann">]>${rss('<title>&me;</title>')}`,
    { title: 'Ann' },
  ],
  [
    'text in Base64',
    atom(`<content type="text/html" mode="base64">${btoa('<p>A &lt; B</p>')}</content>`),
    { html: '<p>A &lt; B</p>' },
  ],
  [
    'a picture that a script would show',
    json({ id: '1', content_html: '<img src="data:image/gif;base64,R0" data-src="/pics/a.png">' }),
    { html: expect.stringContaining(' src="https://site.example/pics/a.png"') },
  ],
  [
    'a smiley that is a picture',
    json({ id: '1', content_html: '<p>Ha <img class="wp-smiley" src="//a.b/1f642" alt="🙂"></p>' }),
    { html: '<p>Ha 🙂</p>' },
  ],
  [
    'a price that no longer holds',
    json({ id: '1', content_html: '<p><i style="text-decoration:line-through">£5</i> £4</p>' }),
    { html: expect.stringContaining('<s>£5</s></i> £4') },
  ],
  [
    'an amount beside the size of a thing',
    json({ id: '1', content_html: '<ul><li><span>2</span><span>8-ounce fillets</span></li></ul>' }),
    { html: expect.stringContaining('<span>2</span> <span>8-ounce') },
  ],
  [
    'a question that only its sheet tells from the answer',
    json({
      id: '1',
      content_html: '<style>.q { font-weight: 700 }</style><p><span class="q">Why?</span> So.</p>',
    }),
    { html: expect.stringContaining('<b>Why?</b></span> So.') },
  ],
  [
    'a video',
    json({ id: '1', content_html: '<iframe src="//www.youtube.com/embed/a"></iframe>' }),
    { html: '<embed src="https://www.youtube.com/embed/a">' },
  ],
  ...[
    ['iframe', 'iframe'],
    ['script', 'script'],
    ['video', 'video controls'],
  ].map(([element, start]): [string, string, Partial<FeedPost>] => [
    `text after a <${element}/> in XML`,
    atom(
      `<content type="xhtml"><div xmlns="http://www.w3.org/1999/xhtml"><${element} src="https://a.b/1"/><p>After</p></div></content>`,
    ),
    { html: `<${start} src="https://a.b/1"></${element}><p>After</p>` },
  ]),
  [
    'text after a frame without an end',
    rss('<description>&lt;iframe src="https://a.b/1"/>&lt;p>After&lt;/p></description>'),
    { html: '<iframe src="https://a.b/1"></iframe><p>After</p>' },
  ],
  [
    'words that a comic has in the title of its picture',
    json({
      id: '1',
      title: 'Rain',
      content_html: '<img src="//a.b/1" title="It rained &amp; rained">',
    }),
    { html: expect.stringMatching(/^<img [^<]*><p>It rained &amp; rained<\/p>$/) },
  ],
  [
    'a photo whose title is the headline',
    json({
      id: '1',
      title: 'Rain at sea',
      content_html: '<img src="//a.b/1" title="Rain at sea">',
    }),
    { html: expect.not.stringContaining('<p>') },
  ],
  [
    'a line for the inbox and a picture for other sites before its text',
    json({
      id: '1',
      content_html:
        '<head><title>Soup</title><style>p{}</style></head><!-- --><div><i style="display:none">Today</i></div><div style="display: none"><img src="//a.b/1"></div><p>Cut.</p><p style="display:none">Answer</p>',
    }),
    { title: 'Cut. Answer', html: expect.not.stringMatching(/Soup|Today|img/) },
  ],
  ...(
    [
      [
        'nothing but hidden words',
        '<p style="display:none">A b</p><img src="/hit" width="1">',
        'A b',
      ],
      ['hidden slides', `${'<p style="display:none">A</p>'.repeat(3)}<p>B</p>`, 'A A A B'],
      [
        'a line for the inbox and its filling',
        '<p style="display:none">A</p><p style="display:none">\u200c \u034f</p><p>B</p>',
        'B',
      ],
    ] as const
  ).map(([name, content_html, title]): [string, string, Partial<FeedPost>] => [
    name,
    json({ id: '1', content_html }),
    { title },
  ]),
  [
    'code in a field',
    json({
      id: '1',
      content_html: '<p>Run</p><textarea rows="2">a < b &amp;&amp; c\n<b></textarea>',
    }),
    { html: '<p>Run</p><pre rows="2">a &lt; b &amp;&amp; c\n&lt;b&gt;</pre>' },
  ],
  [
    'whom a newsletter names',
    json({
      id: '1',
      content_html: `<p>Ask <span class="mention-wrap" data-attrs='{"name":"Ann"}'></span>.</p>`,
    }),
    { html: '<p>Ask Ann.</p>' },
  ],
  [
    'the slides of a blog',
    json({
      id: '1',
      content_html: `<p>Go.</p><div class="jetpack-slideshow" data-gallery='[{"src":"//a.b/1"}]'></div>`,
    }),
    { html: '<p>Go.</p><figure><img src="https://a.b/1" alt=""></figure>' },
  ],
  [
    'code without its copy, and a poem without what the editor said of it',
    json({
      id: '1',
      content_html:
        '<div><span class="code-block-pro-copy-button"><textarea>sail()</textarea></span><pre>sail()</pre></div><div><label contenteditable="false">Blanks will stay</label><pre>Moon</pre></div>',
    }),
    { html: '<div><pre>sail()</pre></div><div><pre>Moon</pre></div>' },
  ],
  [
    'a poem in a box for code',
    json({ id: '1', content_html: '<pre class="wp-block-verse">Rain\nSea</pre>' }),
    { html: expect.stringContaining('>Rain<br>Sea</div>') },
  ],
  [
    'a letter to a list',
    json({
      id: '1',
      content_html: `<pre style="white-space:pre-wrap">${'Nobody on the quay would say for how long\nthe ferry had to wait. '.repeat(9)}</pre>`,
    }),
    { html: expect.stringContaining('for how long the ferry had to wait. Nobody') },
  ],
  [
    'a choice of pictures',
    json({ id: '1', content_html: '<source srcset="a,1.png 1x, /b.png 2x"><img>' }),
    { html: expect.stringContaining('example/feeds/a,1.png 1x, https://site.example/b.png 2x') },
  ],
  [
    'a link without its beginning',
    rss('<link>www.other.example/a</link>'),
    { url: 'https://www.other.example/a' },
  ],
  [
    'a day that is another one elsewhere',
    rss('<title>A</title><pubDate>Mon, 28 Dec 2026 22:55:00 -1000</pubDate>'),
    { published: Date.UTC(2026, 11, 29, 8, 55), day: Date.UTC(2026, 11, 28) },
  ],
  [
    'boxes in boxes without end',
    rss(
      `<description><![CDATA[${'<div>'.repeat(200_000)}<p>A <b>b</b></p><img src="//a.b/1.png">]]></description>`,
    ),
    { html: expect.stringMatching(/^\s*<p>A\s+b\s+<\/p><img src="https:\/\/a.b\/1.png">$/) },
  ],
  [
    'the year 1 for a date',
    atom(
      '<title>A</title><published>0001-01-01T00:00:00Z</published><updated>2020-01-02</updated>',
    ),
    { published: Date.UTC(2020, 0, 2) },
  ],
  [
    'the year 1 in words for a date',
    rss(
      '<title>A</title><pubDate>Mon, 01 Jan 0001 00:00:00 +0000</pubDate><dc:date>2020-01-02</dc:date>',
    ),
    { published: Date.UTC(2020, 0, 2) },
  ],
  [
    'the year 1 in numbers for a date',
    rss('<title>A</title><pubDate>1/1/0001 12:00:00 AM</pubDate><dc:date>2020-01-02</dc:date>'),
    { published: Date.UTC(2020, 0, 2) },
  ],
  [
    'a photo and no text',
    rss(`<link>/1</link><description/>${photo('/a.png', 'Rain &amp; sea')}`),
    {
      title: 'Rain & sea',
      html: '<p><img src="https://site.example/a.png" alt="Rain &amp; sea"></p>',
    },
  ],
  [
    'a photo that nobody has described',
    rss('<link>/1</link><enclosure url="/a?id=1" type="image/png" length="1"/>'),
    { title: 'Site', html: '<p><img src="https://site.example/a?id=1" alt=""></p>' },
  ],
  [
    'a text that is only a photo',
    rss(
      '<title/><link>/1</link><description><![CDATA[<img src="/i.png" width="9" alt="Up"><img src="/a.png" alt="Gulls\n&amp; ice">]]></description>',
    ),
    { title: 'Gulls & ice' },
  ],
  [
    'a text that is only a photo, which nobody has described',
    rss('<link>/1</link><description><![CDATA[<p><img src="/a.png"></p>]]></description>'),
    { title: 'Site' },
  ],
  [
    'a caption and a photo in two sizes',
    rss(
      `<description>Rain</description><media:group><media:content url="/s.png" medium="image" width="9"/>${photo('/a.png', 'Sea')}</media:group>`,
    ),
    { title: 'Rain', html: '<p>Rain</p><p><img src="https://site.example/a.png" alt="Sea"></p>' },
  ],
  [
    'a photo that its text shows in another size',
    rss(
      `<title>A</title><description><![CDATA[<img src="https://cdn.example/w_9/https%3A%2F%2Fsite.example%2Fa-30x20.png">]]></description>${photo('/a.png')}`,
    ),
    { html: '<img src="https://cdn.example/w_9/https%3A%2F%2Fsite.example%2Fa-30x20.png">' },
  ],
  [
    'a photo beside a text that has only a counting pixel',
    rss(
      `<title>A</title><description><![CDATA[<p>B</p><img src="/hit" width="1" height="1">]]></description>${photo('/a.png')}`,
    ),
    { html: '<p><img src="https://site.example/a.png" alt=""></p><p>B</p>' },
  ],
  [
    'a photo beside a text that has only an emoji of its site',
    rss(
      `<description><![CDATA[<p>B <img src="//a.b/1.png" width="16" alt=":flag:"></p>]]></description>${photo('/a.png')}`,
    ),
    {
      html: '<p>B <img src="https://a.b/1.png" width="16" alt=":flag:"></p><p><img src="https://site.example/a.png" alt=""></p>',
    },
  ],
  ...[
    '<p>&nbsp;</p>',
    '<object data="/a.swf"></object>',
    '<iframe src="//a.b/1"></iframe>',
    '<audio></audio>',
    '<script>play("a")</script>',
  ].map((text): [string, string, Partial<FeedPost>] => [
    `nothing that apps show: ${text}`,
    json({ id: '1', url: '//a.b/', title: 'A', content_html: text }),
    { html: '<p><a href="https://a.b/">https://a.b/</a></p>' },
  ]),
  [
    'a counting pixel in place of its text, which stands elsewhere',
    rss(
      '<atom:content type="html">&lt;p>&lt;img src="/hit" width="1" height="1">&lt;/p></atom:content><description>Text</description>',
    ),
    { html: '<p>Text</p>' },
  ],
  [
    'a sound',
    json({ id: '1', url: '//a.b/', content_html: '<audio src="a.mp3">No sound</audio>' }),
    { html: '<video data-qv-sound="true" controls src="https://a.b/a.mp3"></video>' },
  ],
  [
    'a drawing whose size its blog does not know',
    json({ id: '1', content_html: '<img width="1" height="1" src="//a.b/1.svg">' }),
    { html: '<img width="1" height="1" src="https://a.b/1.svg">' },
  ],
  [
    'a sign that only its style makes small, which is not its photo',
    rss(
      `<title>A</title><description><![CDATA[<p>Press <img src="/go.png" style="height:20px;width:20px">.</p>]]></description>${photo('/a.png')}`,
    ),
    { html: expect.stringMatching(/^<p><img src="https:\/\/site.example\/a.png"/) },
  ],
  [
    'a chart, which is not its photo',
    rss(
      `<title>A</title><description><![CDATA[<svg viewBox="0 0 9 9"><rect width="9"/><text>2020</text></svg>]]></description>${photo('/a.png')}`,
    ),
    {
      html: expect.stringMatching(
        /^<p><img src="https:\/\/site.example\/a.png" alt=""><\/p><img src="data:image\/svg\+xml;base64,[^"]+">$/,
      ),
    },
  ],
  [
    'a photo with a button that enlarges it',
    json({
      id: '1',
      content_html:
        '<figure><img src="//a.b/1.png"><button><svg viewBox="0 0 24 24"><line x2="9"/></svg></button></figure>',
    }),
    { html: expect.not.stringContaining('src="data:') },
  ],
  [
    'a list of what is done',
    json({
      id: '1',
      content_html:
        '<ul><li><input type="checkbox" checked disabled>A</li><li><input type="checkbox" disabled>B</li></ul>',
    }),
    { html: '<ul><li>☑ A</li><li>☐ B</li></ul>' },
  ],
  [
    'code that an editor has written',
    json({
      id: '1',
      content_html:
        '<div style="font-family: Menlo, monospace;white-space: pre;"><div>if a:</div><div><b>    </b>b</div></div>',
    }),
    { html: expect.stringMatching(/^<pre[^>]*>if a:\n<b> {4}<\/b>b\n<\/pre>$/) },
  ],
  [
    'a note to which it names the whole address',
    json({
      id: '1',
      url: 'https://a.b/1/',
      content_html:
        '<a href="https://a.b/1/#n">1</a> <a href="https://a.b/2/#n">2</a><p id="n">Note</p>',
    }),
    { html: '<a href="#n">1</a> <a href="https://a.b/2/#n">2</a><p id="n">Note</p>' },
  ],
  [
    'a poem',
    json({ id: '1', content_html: '<p style="white-space: pre-wrap">Rain\nSea</p>' }),
    { html: expect.stringContaining('>Rain<br>Sea</p>') },
  ],
  [
    'a formula that its blog has drawn',
    json({
      id: '1',
      content_html:
        '<mjx-container><svg style="" viewBox="0 -833 1008 844"><g data-mml-node="math"><g data-mml-node="mi"><path data-c="1D465"/></g></g></svg></mjx-container>',
    }),
    { html: '<math><mi>x</mi></math>' },
  ],
  [
    'a formula that its blog has drawn, and written for programs',
    json({
      id: '1',
      content_html:
        '<span class="katex"><span class="katex-mathml"><math><mi>x</mi></math></span><span class="katex-html" aria-hidden="true"><i style="">x</i></span></span>',
    }),
    {
      html: '<span class="katex"><span class="katex-mathml"><math><mi>x</mi></math></span></span>',
    },
  ],
  [
    'formulas that its site leaves to a script, and prices',
    json({ id: '1', content_html: '<p>$\\pi$ for $5 or $6</p>' }),
    { html: '<p><math><mi>π</mi></math> for $5 or $6</p>' },
  ],
  [
    'a formula that its site names',
    json({ id: '1', content_html: '<p><span class="math">x^3</span> &amp; more</p>' }),
    {
      html: '<p><span class="math"><math><msup><mi>x</mi><mn>3</mn></msup></math></span> &amp; more</p>',
    },
  ],
  [
    'a path that looks like one',
    json({ id: '1', content_html: '<p>$HOME\\bin or \\(foo\\)</p>' }),
    { html: '<p>$HOME\\bin or \\(foo\\)</p>' },
  ],
  [
    'a photo in the folders of two sizes',
    rss(
      `<title>A</title><description>B</description>${['70x70', '1920x1080'].map((size) => `<media:content url="/${size}/a.jpg" medium="image"/>`).join('')}`,
    ),
    { html: '<p><img src="https://site.example/1920x1080/a.jpg" alt=""></p><p>B</p>' },
  ],
  [
    'only a small picture',
    rss('<title>A</title><description>B</description><media:thumbnail url="/t.png"/>'),
    { html: '<p>B</p>', thumbnail: 'https://site.example/t.png' },
  ],
  [
    'an attached photo',
    json({
      id: '1',
      title: 'A',
      content_text: 'B',
      attachments: [{ url: '/a', mime_type: 'image/png' }],
    }),
    { html: '<p><img src="https://site.example/a" alt=""></p><p>B</p>' },
  ],
])('an entry with %s', (_, text, post) => {
  // The array also checks the number of posts, which must be exactly one. In the case of the
  // neighbour that is cut off, the second item has neither title, text, link nor enclosure left,
  // and must not become a post. Where a row gives both published and day, they may fall on
  // different dates: 22:55 on 28 December at -1000 is 08:55 UTC on the 29th, yet day stays the
  // 28th, as the publisher wrote it.
  expect(postsOf(text)).toMatchObject([post])
})

test('entries are told apart by their ids, and known again when their file has moved', () => {
  // All episodes share one title, so that it cannot tell them apart. In RSS a guid counts as a
  // link to the post unless isPermaLink is "false", and here it has to be a mere id.
  const episode = (id: number, rest: string) =>
    `<title>Episode</title><guid isPermaLink="false">${id}</guid>${rest}`
  // For a marked address identityOf returns the mark alone, and for others the whole address. What
  // stands before the mark thus has no part in the comparisons below.
  const identify = (...items: string[]) => postsOf(rss(...items)).map(({ url }) => identityOf(url))
  // Two different ids share one link, so the link alone cannot serve as the address. Each post
  // gets the link plus the mark of its id, and since posts are kept by that mark, the second
  // episode with id 2 is dropped as a repeat. The three items also hold more than one distinct id,
  // without which parseFeedText would ignore the ids altogether.
  const ofOneSite = [1, 2, 2].map((id) => episode(id, '<link>https://site.example/</link>'))
  // The two checks need each other. The set alone would still have two members if the repeated
  // episode came through, and the length alone would be right if two posts with the same identity
  // came.
  expect(new Set(identify(...ofOneSite)).size).toBe(2)
  expect(identify(...ofOneSite)).toHaveLength(2)
  // Two separate feeds, as if read before and after the file moved. Without a link the address is
  // built on the enclosure, so the posts have "/a.mp3" and "/b.mp3" before the mark. The mark
  // comes from the id 1 in both and is the same. Made from the title and enclosure, as for posts
  // without an id, it would differ.
  expect(identify(episode(1, '<enclosure url="/a.mp3"/>'))).toEqual(
    identify(episode(1, '<enclosure url="/b.mp3"/>')),
  )
})

// A row holds the date of the first post, that of its neighbour and the day expected of the first.
// Dots always mean that the day comes first. With slashes a number above 12 in either date
// decides: beside "13/01/2026", "04/01/2026" is 4 January, and beside "01/13/2026" it is 1 April.
// If neither has one, the month comes first, unless that puts a post in the future and the other
// order does not: "08/02/2027" would be 2 August, so it is read as 8 February. A neighbour
// "01/13/2027" outweighs this, and the result is 2 August after all.
test.each([
  ['04.01.2026 10:00', '', Date.UTC(2026, 0, 4)],
  ['04/01/2026 10:00', '13/01/2026', Date.UTC(2026, 0, 4)],
  ['04/01/2026 10:00', '12/01/2026', Date.UTC(2026, 3, 1)],
  ['04/01/2026 10:00', '01/13/2026', Date.UTC(2026, 3, 1)],
  ['08/02/2027 10:00', '07/02/2027', Date.UTC(2027, 1, 8)],
  ['08/02/2027 10:00', '01/13/2027', Date.UTC(2027, 7, 2)],
  ['02/08/2027 10:00', '02/07/2027', Date.UTC(2027, 1, 8)],
])('the day of %s beside %s', (date, other, day) => {
  // The rows of 2027 depend on what counts as the future, so their results would change with the
  // day on which the tests run. A date is ahead only when it is more than a day after now. Hence
  // 10:00 on 8 February is not ahead of this noon in UTC, whatever the local time zone. Only Date
  // is replaced, and real timers go on working.
  vi.useFakeTimers({ now: Date.UTC(2027, 1, 8, 12), toFake: ['Date'] })
  // Both dates have to be in one feed, because the order of day and month is decided once for all
  // its dates. The date in the link gives each item an address of its own.
  const items = [date, other].map(
    (it) => `<title>A</title><link>/${it}</link><pubDate>${it}</pubDate>`,
  )
  // The dates name no time zone, so Date.parse takes them as local time, and setHours counts in
  // local time too. It returns milliseconds, which is what published holds.
  const published = new Date(day).setHours(10)
  // Only the first post is compared, as the neighbour is there just to settle the order. Its day
  // is midnight UTC of the date as written, whereas published is a moment that depends on the
  // local zone.
  expect(postsOf(rss(...items))[0]).toMatchObject({ published, day })
})

// One and the same moment, 10:00 on 7 March 2026, in several languages and layouts. The dates pass
// through tidyDate before they are parsed, so a new way of writing them can be tried by adding a
// line here.
test.each([
  'Sa, 07 Mär 2026 10:00:00',
  'Сб, 07 мар 2026 10:00:00',
  'mar. 7 mars 2026 10:00',
  '7 de marzo de 2026 10:00',
  '07-Mrt-2026 10:00',
  'Sat Mar 07 10:00:00 CET 2026',
  'Saturday, March 7, 2026 - 10:00',
  'Mar 7 2026 10:00AM',
])('a post of %s', (date) => {
  // The expected time is 10:00 local, also for the date that names CET, so the zone is left out of
  // account there. A date that nobody could read would not go unnoticed: published would then be
  // the current time and day today, and neither would match.
  expect(postsOf(rss(`<title>A</title><pubDate>${date}</pubDate>`))).toMatchObject([
    { published: new Date(2026, 2, 7, 10).getTime(), day: Date.UTC(2026, 2, 7) },
  ])
})

test('posts come whatever address the list of an older feed names them by', () => {
  // Title, link and rdf:about all come from one path, so a title found in the result shows which
  // item it belongs to.
  const item = (path: string) =>
    `<item rdf:about="https://a.b${path}"><title>${path}</title><link>https://a.b${path}</link></item>`
  const posts = postsOf(
    `<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#" xmlns="http://purl.org/rss/1.0/"><channel><title>Site</title><items>
<rdf:Seq><rdf:li rdf:resource="https://a.b/1"/><rdf:li rdf:resource="https://a.b//2"/></rdf:Seq></items></channel>${item('/1')}${item('/2')}</rdf:RDF>`,
  )
  // Checks the order together with the number: both posts come, each once, as the feed has them.
  expect(posts.map(({ title }) => title)).toEqual(['/1', '/2'])
})

// A row gives posts as the day in the address, a slug and the date, then the days expected. In New
// York, 01:30 UTC on 5 July is still the evening of the 4th, which agrees with "04/a", and in
// Sydney 21:10 UTC on the 4th is already the 5th. In the third row no one zone fits: "04/a" must
// lie more than an hour and a half behind UTC, but then 00:10 on the 4th would be the 3rd for
// "04/b". The days of the dates stay. So they do at +0200, since only dates in UTC are open to
// this correction.
test.each([
  [
    'of New York',
    [
      '04/a 05 Jul 2026 01:30:12 +0000',
      '04/b 04 Jul 2026 15:00:00 +0000',
      '03/c 04 Jul 2026 02:00:00 GMT',
    ],
    [4, 4, 3],
  ],
  [
    'of Sydney',
    [
      '05/a 04 Jul 2026 21:10:00 +0000',
      '04/b 04 Jul 2026 02:00:00 +0000',
      '03/c 03 Jul 2026 01:00:00 +0000',
    ],
    [5, 4, 3],
  ],
  [
    'on which somebody began to write',
    [
      '04/a 05 Jul 2026 01:30:12 +0000',
      '04/b 04 Jul 2026 00:10:00 +0000',
      '03/c 03 Jul 2026 12:00:00 +0000',
    ],
    [5, 4, 3],
  ],
  [
    'beside a time with its own zone',
    [
      '04/a 05 Jul 2026 01:30:12 +0200',
      '04/b 04 Jul 2026 15:00:00 +0200',
      '03/c 04 Jul 2026 02:00:00 +0200',
    ],
    [5, 4, 4],
  ],
])('the days in the addresses may be those %s', (_, posts, days) => {
  // The first word of each string is the end of the address and the rest, joined again, is the
  // date. Year and month in the address are fixed at July 2026, so only the day can disagree with
  // the date.
  const items = posts.map((it) => {
    const [path, ...date] = it.split(' ')
    return `<title>${path}</title><link>https://site.example/2026/07/${path}/</link><pubDate>${date.join(' ')}</pubDate>`
  })
  // A post's day is midnight UTC, so it has to be read with getUTCDate. The local getDate would
  // give the day before wherever the clock is behind UTC.
  expect(postsOf(rss(...items)).map(({ day }) => new Date(day).getUTCDate())).toEqual(days)
})
