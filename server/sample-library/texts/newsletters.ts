/*
 * Describes sample mails and supplies three of them, two from one sender and one from another.
 * Every mail carries its content twice: as Markdown for reading, and as the HTML of a table layout
 * with inline styles for showing it as it was sent. Neither version is computed from the other, so
 * they are kept in step by hand. The remaining fields say who sent it, when, and in which part of
 * the library it starts.
 */
import type { PictureName } from '../../pictures/paintPicture'

/**
 * The HTML version is shorter than the text: the soup mail leaves out its numbered method, and the
 * harbour mail its chart and poem. Don't expect equal content when comparing the two, but do
 * change a passage that stands in both in both.
 */
export interface SampleMail {
  title: string
  author: string
  /**
   * The bare address, without a display name, which is in the author field. The two Ladle mails
   * share it exactly, so grouping by it gives two senders for three mails. Its domain ends in the
   * reserved "example", so no real mailbox is behind it.
   */
  from: string
  /**
   * A day as year, month and day, without a time. Written this way, dates sort correctly as plain
   * strings, but JavaScript's Date reads them as midnight UTC, which is still the day before in
   * American time zones.
   */
  published: string
  /**
   * Where the HTML shows an image, it spells this name out again as a path ending in ".png". That
   * happens in the first and third mail, so a new picture there means a second edit.
   */
  picture: PictureName
  summary: string
  /**
   * A closed set, so a misspelled place fails to compile. The mails below start in "new", "feed"
   * and "later"; none starts in "archive".
   */
  location: 'new' | 'later' | 'feed' | 'archive'
  text: string
  /** The mail in its own look. */
  original: string
}

/**
 * Not sorted by date: 18, 11, then 23 November, so a view that wants the newest first must sort.
 * The dates fit the words: both Ladle issues fall on a Tuesday, numbered 212 and 211 a week apart,
 * and the harbour letter on a Sunday. Image widths in the HTML are the table's width less the
 * padding on both sides: 640 − 2 × 28 = 584 and 600 − 2 × 24 = 552. Change one and the others must
 * follow.
 */
export const newsletters: SampleMail[] = [
  {
    title: 'The Tuesday Ladle: soup is a verb',
    author: 'Odile Marchetti',
    from: 'odile@tuesdayladle.example',
    published: '2025-11-18',
    picture: 'shapes-ember-5',
    summary:
      'A soup without a recipe, a letter from a reader, and what to do with one lonely leek.',
    location: 'new',
    text: `
Dear all,

It rained from Thursday to Monday and I made the same soup four times. It was a different soup each time, which is the point I want to make today.

## The method

1. Something that makes you cry, slowly, in fat. Ten minutes, no colour.
2. Something with a body: a potato, a handful of lentils, the end of the rice.
3. Water to cover, and a rind of cheese if you have been saving them. You have been saving them?
4. When the body is soft, something green. Two minutes.
5. Something sour. This is the step that people leave out, and then they add salt, and then more salt.

## From the letterbox

Bertrand in Liège asks what to do with a single leek. Bertrand: slice it thinly, cook it in butter until it gives up, and put it on toast. Not everything is a soup.

Warmly, with wet shoes,
Odile
`,
    original: `<table width="640" cellpadding="0" cellspacing="0" bgcolor="#fbf1e2" style="width:640px;font-family:Georgia,serif"><tr><td align="center" style="padding:28px;background:#b5452c;color:#fff7ea"><h1 style="margin:0;font-size:34px;letter-spacing:1px">The Tuesday Ladle</h1><p style="margin:6px 0 0">No. 212 &middot; soup is a verb</p></td></tr><tr><td style="padding:28px;color:#43201f;font-size:17px;line-height:1.6"><p>Dear all,</p><p>It rained from Thursday to Monday and I made the same soup four times. It was a different soup each time, which is the point I want to make today.</p><img src="/pictures/shapes-ember-5.png" width="584" style="width:584px;border-radius:8px"><p><b>Something sour.</b> This is the step that people leave out, and then they add salt, and then more salt.</p><p style="text-align:center"><a href="https://tuesdayladle.example/212" style="display:inline-block;padding:12px 22px;background:#b5452c;color:#fff7ea;text-decoration:none">Read it on the web</a></p></td></tr><tr><td align="center" style="padding:16px;color:#8a6a58;font-size:12px">You get this letter because you like soup.</td></tr></table>`,
  },
  {
    title: 'The Tuesday Ladle: a defence of beige',
    author: 'Odile Marchetti',
    from: 'odile@tuesdayladle.example',
    published: '2025-11-11',
    picture: 'shapes-clay-2',
    summary: 'The best food in the world is the colour of a cardigan. Against garnish.',
    location: 'feed',
    text: `
Dear all,

Somebody told me that I should photograph my food from above, with "a pop of colour". I looked at what was on the table. Mashed potatoes. Bread. A chicken pie like a small, kind hill.

There is no pop in it. There has never been any pop in it. Hummus is beige, and so are porridge, dumplings, onion tart, and everything that anybody has ever brought you when you were ill.

Colour tells you that a dish is fresh. Beige tells you that somebody stood there for an hour.

No parsley was harmed,
Odile
`,
    original: `<table width="640" cellpadding="0" cellspacing="0" bgcolor="#f6eee0" style="width:640px;font-family:Georgia,serif"><tr><td align="center" style="padding:28px;background:#cdb79a;color:#43301f"><h1 style="margin:0;font-size:34px">The Tuesday Ladle</h1><p style="margin:6px 0 0">No. 211 &middot; a defence of beige</p></td></tr><tr><td style="padding:28px;color:#43301f;font-size:17px;line-height:1.6"><p>Dear all,</p><p>Somebody told me that I should photograph my food from above, with &ldquo;a pop of colour&rdquo;. I looked at what was on the table. Mashed potatoes. Bread. A chicken pie like a small, kind hill.</p></td></tr></table>`,
  },
  {
    title: 'Tide Table 48: the week that the harbour froze',
    author: 'Ruben Lindqvist',
    from: 'letters@tidetable.example',
    published: '2025-11-23',
    picture: 'sea-frost-6',
    summary: 'Three stories about waiting, one chart, and a poem that fits on a ticket.',
    location: 'later',
    text: `
Good morning from the pilot house. It is minus eleven, and the gulls are walking.

## Waiting, professionally

A harbour is mostly a place where people wait. The pilots wait for ships, the ships for water, the water for the moon. This week the ice joined in, and for two days everybody was waiting for the same thing, which made us unusually polite.

## The chart

| Day | Air | Ships in |
| Monday | −4 °C | 14 |
| Wednesday | −11 °C | 2 |
| Friday | −2 °C | 19 |

## The poem

> The ferry is late.
> The thermos is full. I am
> exactly on time.

Until Sunday,
Ruben
`,
    original: `<table width="600" cellpadding="0" cellspacing="0" bgcolor="#e9f1f6" style="width:600px;font-family:Verdana,sans-serif"><tr><td style="padding:24px;background:#1f3552;color:#e9f1f6"><h1 style="margin:0;font-size:26px">Tide Table</h1></td></tr><tr><td style="padding:24px;color:#1f3552;font-size:15px;line-height:1.7"><p>Good morning from the pilot house. It is minus eleven, and the gulls are walking.</p><img src="/pictures/sea-frost-6.png" width="552" style="width:552px"><p>A harbour is mostly a place where people wait.</p></td></tr></table>`,
  },
]
