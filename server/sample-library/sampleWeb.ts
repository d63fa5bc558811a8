/*
 * Serves the sample texts, feeds and books as web pages, RSS, PDF and EPUB from routes registered
 * on one Hono app. The article list is gathered once when the app is built, and the index page,
 * the article route and the feed route all read it. Markup becomes HTML per request, and
 * root-relative picture sources are then pointed at this server. Index links are built from the
 * same slugs and site keys that the parameter routes look up, so those keys are the contract
 * between them. Unknown slugs and sites end in a 404.
 */
import { generateRssFeed } from 'feedsmith'
import { type Context, Hono } from 'hono'
import { html, raw } from 'hono/html'
import { page } from '../pages/page'
import type { RequestEnv, ServerContext } from '../serverContext'
import { addressOfPost } from './addFeeds'
import { makeEpub } from './makeEpub'
import { makePdf } from './makePdf'
import { renderMarkup } from './markup'
import { type SampleArticle, sites } from './sampleArticle'
import { apprentice, report, slowWater } from './texts/books'
import * as essays from './texts/essays'
import { feeds } from './texts/feedPosts'
import * as makingThings from './texts/makingThings'

/**
 * In milliseconds, the unit of Date.now(), from which the feed dates are subtracted.
 */
const HOUR = 3_600_000

/** A small web on this server: something to save, subscribe to and upload without a connection. */
export function sampleWeb(server: ServerContext): Hono<RequestEnv> {
  // The routes close over the server context passed in, and its address is read on each request,
  // when links and pictures are written out.
  const pages = new Hono<RequestEnv>()
  // Takes every runtime export of the two text modules as an article, so a helper constant
  // exported there would turn up as a broken entry in the index. The essays come first. Native ES
  // modules list their exports sorted by name, so the order within each half follows the
  // constants' names and not the publication dates; the feeds below inherit that order.
  const articles = [...Object.values(essays), ...Object.values(makingThings)]
  // Rewrites only sources that start with a slash right after src=" in double quotes; complete
  // addresses and href links stay as they are. Feeds need this because an item's link points at
  // the sample site's host, and a reader resolving /pictures/x.png against that host would not
  // reach this server.
  const withOwnAddresses = (content: string) =>
    content.replaceAll('src="/', `src="${server.address}/`)

  // The nested html templates are inserted as markup, while titles and names are escaped by the
  // outer helper. The file links are written by hand, so a new book or PDF route does not appear
  // here by itself.
  pages.get('/samples/', (c) =>
    c.html(
      page(
        'Samples',
        html`<h1>Things to save</h1>
<h2>Pages</h2><ul>${articles.map(({ slug, title }) => html`<li><a href="/samples/articles/${slug}">${title}</a></li>`)}</ul>
<h2>Feeds</h2><ul>${Object.keys(sites).map((site) => html`<li><a href="/samples/feeds/${site}.xml">${sites[site as keyof typeof sites].name}</a></li>`)}</ul>
<h2>Files to upload</h2><ul><li><a href="/samples/report.pdf">A PDF</a></li><li><a href="/samples/surveyors-apprentice.epub">An EPUB</a></li></ul>`,
        { isWide: true },
      ),
    ),
  )

  pages.get('/samples/articles/:slug', (c) => {
    // The first match wins, so with two articles of the same slug the later one could not be
    // reached. Slugs must be unique across both text modules.
    const article = articles.find(({ slug }) => slug === c.req.param('slug'))
    return article ? c.html(articlePage(article, withOwnAddresses)) : c.notFound()
  })

  pages.get('/samples/feeds/:file', (c) => {
    // Strips the ending only if it is there, so harbour.xml and harbour both lead to the site
    // harbour. The cast merely quiets the compiler; the check on the next line is what proves the
    // key.
    const site = c.req.param('file').replace(/\.xml$/, '') as keyof typeof sites
    // Tests own keys only. A plain lookup would also find inherited names such as toString and go
    // on with a function in place of a site.
    if (!Object.hasOwn(sites, site)) {
      return c.notFound()
    }
    const { name, host, icon } = sites[site]
    // Undefined for sites whose feed is made of articles, such as harbour and slowAtlas. That
    // decides both the posts and the description below.
    const feed = feeds.find((candidate) => candidate.site === site)
    // Both branches yield the same shape of title, markup text and address. Written posts have no
    // slug, so their address is derived from host and title; articles use their slug directly. A
    // site with an entry in feeds shows only those posts, even if articles name it too.
    const posts = feed
      ? feed.posts.map(({ title, text }) => ({ title, text, address: addressOfPost(host, title) }))
      : articles
          .filter((article) => article.site === site)
          .map(({ title, text, slug }) => ({ title, text, address: `https://${host}/${slug}` }))
    // Publication times come from the position in the list, not from stored dates: index 0 is 1
    // hour old, index 1 is 27 hours and index 2 is 53. They are worked out anew on each request
    // and so move along with the clock, while the guid stays the item's address, which lets a
    // reader recognise an item it already has. Reordering the posts changes their dates.
    return answerWithXml(
      c,
      generateRssFeed({
        title: name,
        link: `https://${host}/`,
        description: feed?.description ?? `New on ${name}`,
        image: {
          url: `${server.address}/pictures/${icon}.png`,
          title: name,
          link: `https://${host}/`,
        },
        items: posts.map(({ title, text, address }, index) => ({
          title,
          link: address,
          guid: { value: address },
          pubDate: new Date(Date.now() - (index * 26 + 1) * HOUR),
          content: { encoded: withOwnAddresses(renderMarkup(text)) },
        })),
      }),
    )
  })

  // Two addresses for the same document: report.pdf and figures.pdf are both made from the one
  // report, so an edit to it shows in both. The bytes are produced anew for each request.
  for (const name of ['report', 'figures']) {
    pages.get(`/samples/${name}.pdf`, (c) =>
      c.body(new Uint8Array(makePdf(report)), 200, { 'content-type': 'application/pdf' }),
    )
  }
  // The keys become the file names in the addresses, since the books carry no slug of their own.
  // Renaming surveyors-apprentice here also means changing its link on the index page.
  const books = { 'surveyors-apprentice': apprentice, 'slow-water': slowWater }
  for (const [name, book] of Object.entries(books)) {
    // Builds the book while the request waits; nothing is kept between requests. If makeEpub
    // rejects, the error passes to Hono's error handling and no body is sent.
    pages.get(`/samples/${name}.epub`, async (c) =>
      c.body(new Uint8Array(await makeEpub(book)), 200, { 'content-type': 'application/epub+zip' }),
    )
  }
  // The paths already begin with /samples/, and so do the links in the pages. The app therefore
  // has to be mounted at the root; under a prefix the links would miss their routes.
  return pages
}

/**
 * Names the feed type explicitly, because c.body sends the string as it is and does not know that
 * it holds RSS.
 */
function answerWithXml(c: Context, xml: string): Response {
  return c.body(xml, 200, { 'content-type': 'application/rss+xml; charset=utf-8' })
}

/** With what stands around an article on the real web. */
function articlePage(article: SampleArticle, withOwnAddresses: (content: string) => string) {
  // The article stores only the key of its site. The key goes into the feed link below, the name
  // into the title and the site metadata.
  const site = sites[article.site]
  // Everything interpolated is escaped by the html helper except the body, which is passed through
  // raw because it is already HTML and would otherwise show its tags as text. An article without a
  // language is marked as English. The picture named in the article goes only into the metadata;
  // it appears in the body only if the text names it as well. The navigation and footer stand
  // outside the article element, as surroundings to be told apart from the content.
  return html`<!doctype html>
<html lang="${article.language ?? 'en'}">
<head>
<meta charset="utf-8">
<title>${article.title} | ${site.name}</title>
<meta name="author" content="${article.author}">
<meta name="description" content="${article.summary}">
<meta property="og:title" content="${article.title}">
<meta property="og:site_name" content="${site.name}">
<meta property="og:image" content="/pictures/${article.picture}.png">
<meta property="article:published_time" content="${article.published}">
<link rel="alternate" type="application/rss+xml" href="/samples/feeds/${article.site}.xml">
</head>
<body>
<nav><a href="/samples/">All samples</a></nav>
<article><h1>${article.title}</h1><p class="byline">${article.author}</p>${raw(withOwnAddresses(renderMarkup(article.text)))}</article>
<footer>Subscribe to our letter. Follow us. Accept everything.</footer>
</body>
</html>`
}
