/*
 * Builds the main sample library: articles with highlights, a very long text, newsletters, videos,
 * tweets, help documents, feeds, views and settings. The synchronous part goes into one change,
 * with helpers that share a single shelf. Books and PDFs follow, as they need awaited file work
 * and make changes of their own. The digest is built from the library at the very end.
 */
import { buildDigest } from '../digest/buildDigest'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { addBooks, addPdfs } from './addBooks'
import { addFeeds } from './addFeeds'
import { addHelpDocuments } from './addHelpDocuments'
import { addViews } from './addViews'
import { writeLongText } from './longText'
import { renderMarkup, renderTranscript } from './markup'
import { sites } from './sampleArticle'
import { SampleShelf } from './sampleShelf'
import { commonplaceEntries } from './texts/commonplaceEntries'
import * as essays from './texts/essays'
import * as makingThings from './texts/makingThings'
import { newsletters } from './texts/newsletters'
import * as otherLanguages from './texts/otherLanguages'
import { tweets, videos } from './texts/videos'

const DAY = 86_400_000

/** A library that looks as if somebody had used it for a year. */
export async function fillSampleLibrary(server: ServerContext, library: Library): Promise<void> {
  const now = Date.now()
  library.change((draft) => {
    const shelf = new SampleShelf(draft, server.address)
    addArticles(shelf)
    addLongText(shelf)
    addNewsletters(shelf)
    addVideosAndTweets(shelf)
    addHelpDocuments(shelf, server.address)
    addFeeds(shelf, draft)

    draft.putMember('settings', {
      defaultPage: 'home',
      documentLocations: ['feed', 'new', 'later', 'archive'],
      isWhisperkindEnabled: true,
      digest: { enabled: true },
      web: { isAutoHighlightingEnabled: true },
      mobile: { autoHighlight: true },
    })
    draft.putMember('isChunkingEnabled', true)
    // Lies before the feeds (180 days ago at most) and the views (150 days ago at most), so that
    // nobody seems to have subscribed before they arrived. Older dates there need an older one
    // here.
    draft.putMember('onboardedAt', now - 200 * DAY)
    draft.putMember('experience', 1240)
    draft.putMember('integrations', {
      kindle: { emailToSendDocuments: 'ada.lindqvist@kindle.example' },
    })
    draft.putMember('emailSubscriptions', {
      'odile@tuesdayladle.example': { subscribed: true },
      'letters@tidetable.example': { subscribed: true },
    })
    addViews(draft)
  })
  // These two cannot move into the change above, whose callback does not wait for promises.
  await addBooks(server, library)
  await addPdfs(server, library)
  // Has to stay last to take in the books and PDFs too. If one of the steps before fails, no
  // digest is built.
  buildDigest(library)
}

/**
 * Articles are kept in a constant only where highlights follow, since highlighting needs the
 * document that `addArticle` returns. Ages are in days and may be fractions: 0.1 is 2 hours and 24
 * minutes. `read` is a share from 0 to 1, and leaving it out is allowed. Tags are written with and
 * without capitals, so both kinds occur in the library.
 */
function addArticles(shelf: SampleShelf): void {
  const lighthouse = shelf.addArticle(essays.lighthouse, {
    location: 'later',
    savedDaysAgo: 3,
    tags: ['Nature', 'shortlist', 'history'],
    read: 0.46,
  })
  // Highlights are given by their words alone, so changing the essay's wording means changing them
  // here as well. The three on this article cover a note with a tag, tags alone, and neither.
  shelf.highlight(lighthouse, 'We did not think of it as science. It was manners.', {
    note: 'Use this for the opening of the talk.',
    tags: ['quotes'],
  })
  shelf.highlight(lighthouse, 'We are now very good at measuring fast things.', {
    tags: ['quotes', 'attention'],
  })
  shelf.highlight(lighthouse, 'filed under Fuel')

  const bread = shelf.addArticle(makingThings.bread, {
    location: 'later',
    savedDaysAgo: 12,
    tags: ['cooking', 'shortlist'],
    read: 0.8,
  })
  shelf.highlight(bread, 'Warmth gives you volume. Cold gives you flavour.', {
    note: 'So: two hours on the counter, then the night in the fridge.',
  })

  const queues = shelf.addArticle(makingThings.queues, {
    location: 'new',
    savedDaysAgo: 0.1,
    tags: ['software'],
  })
  shelf.highlight(queues, 'Graph the age of the oldest job.', { tags: ['work'] })

  shelf.addArticle(essays.maps, { location: 'new', savedDaysAgo: 0.4, tags: ['history', 'Maps'] })
  shelf.addArticle(makingThings.glaciers, { location: 'new', savedDaysAgo: 1.2, tags: ['Nature'] })
  shelf.addArticle(essays.nightTrains, { location: 'new', savedDaysAgo: 1.9, read: 0.2 })
  shelf.addArticle(otherLanguages.german, { location: 'new', savedDaysAgo: 2.5, tags: ['Deutsch'] })
  shelf.addArticle(otherLanguages.arabic, { location: 'new', savedDaysAgo: 4.2 })
  shelf.addArticle(makingThings.passwords, {
    location: 'later',
    savedDaysAgo: 5.5,
    tags: ['software', 'writing'],
  })
  shelf.addArticle(otherLanguages.portuguese, { location: 'later', savedDaysAgo: 20, read: 0.33 })
  // The summary goes in with the third argument, apart from the text's own data, so that one
  // article has a generated summary.
  shelf.addArticle(
    essays.repairCafe,
    {
      location: 'archive',
      savedDaysAgo: 41,
      tags: ['city'],
      read: 1,
    },
    {
      generated_summary:
        'Volunteers mend what neighbours bring along, and the owners stay to watch. What they take home is less the mended thing than the nerve to open the next one.',
    },
  )
  const walking = shelf.addArticle(essays.walking, {
    location: 'archive',
    savedDaysAgo: 70,
    tags: ['attention', 'city'],
    read: 1,
  })
  shelf.highlight(walking, 'I had not been short of time to think. I had been renting it out.', {
    tags: ['quotes', 'attention'],
  })
  // The author given here takes the place of the usual one for this article.
  const book = shelf.addArticle(
    essays.commonplaceBook,
    { location: 'archive', savedDaysAgo: 120, tags: ['writing'], read: 1 },
    { overrides: { author: 'Edith M. Crane' } },
  )
  shelf.highlight(book, 'a book without them is a conversation')
  // All entries land on the same document, so that one article carries many highlights, made from
  // whole blocks and not from a phrase.
  for (const entry of commonplaceEntries) {
    shelf.highlightBlocks(book, entry)
  }
}

function addLongText(shelf: SampleShelf): void {
  // The last argument of `writeLongText` is a seed, here fixed at 7, while `generateLibrary`
  // counts through many to get different texts.
  shelf.add(
    'article',
    {
      title: 'The Long River: Down the Aune in Forty Days',
      author: 'Ruben Lindqvist',
      url: 'https://harbourreview.example/the-long-river',
      site_name: sites.harbour.name,
      summary: 'The complete travel diary, from the spring in the hills to the sea.',
      image_url: shelf.picture('sea-dusk-4'),
      favicon_url: shelf.picture(sites.harbour.icon),
      published_date: Date.parse('2025-08-30'),
    },
    renderMarkup(writeLongText(40, 1050, 7)),
    { location: 'later', savedDaysAgo: 33, tags: ['travel'], read: 0.12 },
  )
}

function addNewsletters(shelf: SampleShelf): void {
  // Mails have no web address, so each gets a `mailto:` one numbered from 1, which keeps them
  // apart. The site name is the part of the sender's address after the @. Ages run 0.8, 3.8, 6.8
  // days and so on, and only the first mail is tagged.
  newsletters.forEach((mail, index) => {
    // The original mail travels inside the page in a script element of type `text/plain`, which
    // browsers neither run nor show. It ends at the first closing script tag, so an original must
    // not contain one.
    shelf.add(
      'email',
      {
        title: mail.title,
        author: mail.author,
        url: `mailto:ombrel-mail-${index + 1}`,
        site_name: mail.from.split('@')[1],
        summary: mail.summary,
        image_url: shelf.picture(mail.picture),
        published_date: Date.parse(mail.published),
        source_specific_data: {
          email: {
            author_email: mail.from,
            from_email: mail.from,
            can_subscribe: true,
            originalEmailView: false,
          },
        },
      },
      `${renderMarkup(mail.text)}\n<script type="text/plain" class="qv-email-original">${mail.original}</script>`,
      {
        location: mail.location,
        savedDaysAgo: 0.8 + index * 3,
        tags: index === 0 ? ['cooking'] : [],
      },
    )
  })
}

function addVideosAndTweets(shelf: SampleShelf): void {
  // The first video is new and the rest are for later, saved 2, 8, 14 and more days ago. The page
  // is the transcript; the video itself is known only by the id in its address.
  videos.forEach((video, index) => {
    shelf.add(
      'video',
      {
        title: video.title,
        author: video.author,
        url: `https://www.youtube.com/watch?v=${video.id}`,
        site_name: 'YouTube',
        summary: video.summary,
        image_url: shelf.picture(video.picture),
        published_date: Date.parse(video.published),
        listening_time_seconds: video.seconds,
        source_specific_data: {
          video: {
            caption_language_code: 'en',
            caption_languages: { en: 'English', de: 'German', 'pt-BR': 'Portuguese (Brazil)' },
          },
        },
      },
      renderTranscript(video.transcript),
      {
        location: index === 0 ? 'new' : 'later',
        savedDaysAgo: 2 + index * 6,
        tags: ['how things work'],
      },
    )
  })
  // The title quotes the text up to the first full stop followed by a space: "Fog again. No
  // boats." gives "Fog again". A text with a single sentence is quoted whole, with its full stop.
  // The text goes into the page as HTML, so special characters in it must already be escaped.
  tweets.forEach((tweet, index) => {
    shelf.add(
      'tweet',
      {
        title: `${tweet.author}: “${tweet.text.split('. ')[0]}”`,
        author: tweet.author,
        url: `https://twitter.com/${tweet.handle}/status/${tweet.id}`,
        site_name: 'Twitter',
        summary: tweet.text,
        image_url: shelf.picture(index === 0 ? 'shapes-ink-3' : 'sea-frost-2'),
        published_date: Date.parse(tweet.published),
        source_specific_data: { tweet: { author_twitter_screen_name: tweet.handle } },
      },
      `<p>${tweet.text}</p>`,
      { location: index === 0 ? 'new' : 'archive', savedDaysAgo: 1 + index * 18 },
    )
  })
}
