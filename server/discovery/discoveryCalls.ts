/*
 * Answers requests for a weekly reading list with three fixed issues, put together from the sample
 * library's articles, videos and tweets and a few entries written out here. Each request builds
 * the issues anew, because their links and pictures start with the server's own address, and then
 * cuts out the page that was asked for. The last entry holds markup that tries to run or to change
 * the page, for whoever displays these summaries.
 */
import { Hono } from 'hono'
import { renderMarkup } from '../sample-library/markup'
import { type SampleArticle, sites } from '../sample-library/sampleArticle'
import * as essays from '../sample-library/texts/essays'
import * as makingThings from '../sample-library/texts/makingThings'
import { tweets, videos } from '../sample-library/texts/videos'
import type { RequestEnv, ServerContext } from '../serverContext'

/**
 * One entry of an issue, in the field names that go out as JSON. Only articles have a publication,
 * and `reading_time` can be absent or, in one entry, not a time at all.
 */
interface MarlowickDocument {
  target_url: string
  title: string
  author: string
  publication?: string
  publication_icon?: string
  cover_image: string
  /** "H:mm:ss" */
  reading_time?: string
  /**
   * HTML, not plain text.
   */
  content: string
  category: string
}

/**
 * Replaces all text of the page, so it would be plain to see if it ran. It has single quotes only,
 * as it also goes into attributes with double ones.
 */
const ATTACK = "document.body.textContent = 'It ran'"
/**
 * Each element tries another way: a script, a picture that fails to load, a style that hides the
 * sentence, a redirect, embedded pages and a link that holds code.
 */
const HOSTILE_SUMMARY = `<p>Nothing but this sentence may show.</p>
  <script>${ATTACK}</script><img src="nowhere:" onerror="${ATTACK}">
  <style>p { display: none }</style><meta http-equiv="refresh" content="0; url=/">
  <iframe src="/"></iframe><embed src="/"><a href="javascript:${ATTACK}"></a>`

/** The curated reading list, which in real life is a service of its own: anybody may ask. */
export function discoveryCalls(server: ServerContext): Hono<RequestEnv> {
  return new Hono<RequestEnv>().get('/marlowick_documents', (c) => {
    const issues = makeIssues(server.address)
    // A page that is absent, zero or not a number becomes 1, and so does a negative one.
    const page = Math.max(1, Number(c.req.query('page')) || 1)
    // Zero falls back to 5 like an absent size, while a negative one becomes 1. With a size of 2,
    // page 1 has two issues and `has_next`, as 2 < 3, and page 2 has the last one. Pages after
    // that are empty.
    const size = Math.max(1, Number(c.req.query('page_size')) || 5)
    return c.json({
      issues: issues.slice((page - 1) * size, page * size),
      pagination: { has_next: page * size < issues.length },
    })
  })
}

function makeIssues(address: string): { documents: MarlowickDocument[] }[] {
  const picture = (name: string) => `${address}/pictures/${name}.png`
  // `minutes` needs two digits, as it is put between the colons: '03' gives "0:03:00".
  const fromArticle = (article: SampleArticle, minutes: string): MarlowickDocument => ({
    target_url: `${address}/samples/articles/${article.slug}`,
    title: article.title,
    author: article.author,
    publication: sites[article.site].name,
    publication_icon: picture(sites[article.site].icon),
    cover_image: picture(article.picture),
    reading_time: `0:${minutes}:00`,
    content: `<p>${article.summary}</p>${markFirstSentence(article.text)}`,
    category: 'MOST_HIGHLIGHTED',
  })
  // Taken by position, so another order of the sample videos would change which issue shows which.
  const [clock, knife] = videos
  const fromVideo = (video: (typeof videos)[number]): MarlowickDocument => ({
    target_url: `https://www.youtube.com/watch?v=${video.id}`,
    title: video.title,
    author: video.author,
    cover_image: picture(video.picture),
    content: `<p>${video.summary}</p>`,
    category: 'VIDEO_OF_THE_WEEK',
  })
  return [
    {
      documents: [
        fromArticle(essays.lighthouse, '03'),
        fromArticle(makingThings.queues, '02'),
        {
          target_url: `${address}/samples/report.pdf`,
          title: 'How Quiet Is a Library? A Year of Measurements',
          author: 'P. Nandakumar and T. Wren',
          cover_image: picture('shapes-frost-6'),
          content:
            '<p>The quietest reading room was not the one where people could concentrate.</p>',
          category: 'PDF_OF_THE_WEEK',
        },
      ],
    },
    {
      documents: [
        fromArticle(makingThings.bread, '02'),
        {
          target_url: `https://twitter.com/${tweets[0]!.handle}/status/${tweets[0]!.id}`,
          title: `A thought by ${tweets[0]!.author}`,
          author: tweets[0]!.author,
          cover_image: picture('shapes-ink-3'),
          content: `<p>${tweets[0]!.text}</p>`,
          category: 'TWEET_OF_THE_WEEK',
        },
        fromVideo(clock!),
      ],
    },
    {
      documents: [
        fromArticle(essays.maps, '02'),
        {
          target_url: `${address}/samples/surveyors-apprentice.epub`,
          title: 'The Surveyor’s Apprentice',
          author: 'Lucía Ferrán',
          cover_image: picture('hills-ember-5'),
          content:
            '<p>A girl, a chain sixty-six feet long, and a valley that would not hold still.</p>',
          category: 'BOOK_OF_THE_WEEK',
        },
        fromVideo(knife!),
        {
          target_url: `${address}/samples/articles/nowhere`,
          title: 'A Summary That Tries Things',
          author: 'Edge Case',
          cover_image: picture('planet-plum-3'),
          reading_time: 'a while',
          content: HOSTILE_SUMMARY,
          category: 'SURPRISE_OF_THE_WEEK',
        },
      ],
    },
  ]
}

/** As the readers of the week marked it. */
function markFirstSentence(text: string): string {
  // The first paragraph, also where it runs over several lines. A text without one adds nothing to
  // the summary.
  const paragraph = renderMarkup(text).match(/<p>.*?<\/p>/s)?.[0] ?? ''
  // The sentence ends at the first mark with a space or a tag after it. In "It is 3.5 miles. Then"
  // the point in 3.5 is passed over, and the span closes after "miles.". Without such an end the
  // paragraph stays unmarked.
  return paragraph.replace(
    /<p>(.*?[.!?])(?=\s|<)/s,
    '<p><span style="background-color: #fbeeb8">$1</span>',
  )
}
