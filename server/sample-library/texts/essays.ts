/*
 * Provides hand-written articles, each with its metadata and a body in a Markdown-like notation.
 * The sample web collects them through the module's exports and not through a list, so exporting a
 * constant is enough to publish it: it gains an index entry, a page under its slug and, through
 * its site, a place in a feed. Anything exported here must for that reason be a complete article.
 * One body is put together from a shared list of entries when the module loads; the others are
 * fixed strings.
 */
import type { SampleArticle } from '../sampleArticle'
import { commonplaceEntries } from './commonplaceEntries'

/**
 * The slug is also written out in the closing link of the essay on maps, so the two have to change
 * together. The table has no dashed line under its heading row, unlike tables in common Markdown
 * dialects; its rows simply follow one another. The prose leans on its numbers: the blackcap's
 * peak moves by 11 days and the goldcrest's by 9, which is the week or more of the next paragraph,
 * while the robin's moves by 2. Among the essays of slowAtlas this one sorts first by export name,
 * so its feed item is dated 1 hour back.
 */
export const lighthouse: SampleArticle = {
  title: 'The Lighthouse Keepers Who Counted Birds',
  author: 'Ingrid Solheim',
  site: 'slowAtlas',
  slug: 'keepers-who-counted-birds',
  published: '2025-03-11',
  picture: 'sea-night-1',
  summary:
    'For ninety years the keepers of a northern light wrote down every bird that struck the lantern. Their logbooks turned out to be one of the best records of migration that anybody has.',
  text: `
The log of the lighthouse at Skarvøy begins, like all such logs, with the weather. Wind north-west, moderate. Sea confused. Lamp lit at 16.40. Then, on the ninth of October 1881, in the same even hand: *Eleven redwings at the glass, two living.*

Nobody had asked for the birds. The Lighthouse Service wanted hours of burning and litres of oil. But the night had been thick, the birds had come in out of the dark like thrown gravel, and Anders Tveit, who had been alone on the rock for six weeks, evidently felt that something so insistent deserved a line.

He wrote another the next night. His successors went on writing them until the lamp was automated in 1971.

## A hazard that kept its own records

A lighthouse is a beautiful machine for confusing birds. Thrushes, warblers and starlings travel at night and steer, as far as anybody can tell, by the stars, by the glow of the vanished sun and by the pull of the earth itself. In clear weather a lamp is one light among many. Under low cloud it is the only one, and the birds circle it until they tire or hit it.

![The light at Skarvøy, seen from the landing on a clear night.](sea-night-1)

What makes the Skarvøy books unusual is not the number of birds but the steadiness of the people. The keepers changed, the spelling changed, the oil gave way to gas and then to a diesel generator that one of them described as "a lodger who snores". The habit of the bird line passed from hand to hand with the keys.

> We did not think of it as science. It was manners. Somebody had come a long way and died on your step. The least you could do was to know its name.

That is Solveig Tveit, the last keeper's daughter, who learned to tell a redwing from a song thrush by the age of five, by torchlight, in her nightdress.

## What the books say

In 2009 the logs were found in a county archive, filed under *Fuel*. It took two retired teachers three winters to type them up. There are 31,406 birds of 118 kinds. When the numbers were finally laid out by week, they drew a curve that no one had seen before, because no one else had stood in the same spot for ninety autumns.

| Species | Peak, 1881 to 1900 | Peak, 1952 to 1971 |
| Redwing | 12 October | 18 October |
| Blackcap | 21 September | 2 October |
| Robin | 3 October | 5 October |
| Goldcrest | 6 October | 15 October |

The passage of the small birds had slid later, by a week or more, long before anybody was looking for such a thing. The robins hardly moved at all. Nobody is sure why.

## The use of a dull habit

It is tempting to make the keepers into prophets. They were not. They were bored, and careful, and they had a column to spare. The value of their work came from two plain facts: they did it every night, and they did not stop when it seemed pointless.

Most of what we know about slow things was collected like that. The flowering of cherry trees in Kyoto, the freezing of a lake in Finland, the first swallow over a parsonage in Kent: each is a line in somebody's diary, added with no purpose except to be complete. We are now very good at measuring fast things. The slow ones still depend on a person who is willing to write down *nothing unusual* four thousand times.

The lamp at Skarvøy was switched off in 2014. On still nights in October the redwings go over the rock in the dark, thousands of them, and there is no one to disturb them and no one to count.
`,
}

/**
 * The entries at the end come from the shared array, so their wording is changed there and not
 * here. They are joined by a blank line; a single line break would leave nothing to divide one
 * paragraph from the next. The third entry contains blank lines of its own, so five entries become
 * seven paragraphs: 1 + 1 + 3 + 1 + 1. No language is set, so the page is marked as English
 * although one entry is in Russian. The old publication date reaches the page's metadata only: in
 * the feed of harbour this essay sorts first and appears 1 hour old.
 */
export const commonplaceBook: SampleArticle = {
  title: 'On Keeping a Commonplace Book',
  author: 'Edith Marlowe Crane',
  site: 'harbour',
  slug: 'on-keeping-a-commonplace-book',
  published: '1926-05-02',
  picture: 'leaves-clay-1',
  summary:
    'From our archive: a brisk defence, nearly a century old, of copying out other people’s sentences by hand.',
  text: `
I have kept a commonplace book since I was fourteen, and I am asked about it with the tone people reserve for those who keep bees. Is it not a great deal of trouble? It is some trouble. That is the whole of its merit.

A sentence that one has only read is a guest who came to tea. A sentence that one has copied out has stayed the night. One learns where its commas are. One finds that the adjective one admired is not there, and that the effect was got by leaving it out.

My rules are few, and I give them for what they are worth.

1. Copy nothing on the day you read it. What still troubles you on Thursday may go in.
2. Never copy to remember. Copy because the thing is well made.
3. Put no headings. A book with headings is a cupboard; a book without them is a conversation.
4. Write the date. You will want to know who you were.

Of these the third causes the most dispute. My brother, who is methodical, has an index, and can find in a moment what Burton says of melancholy. I can never find anything. But in looking for it I read six other things, and it is generally one of those that I needed.

> The book one keeps is the only portrait for which one need not sit still.

They say that we shall soon have no need of such things, because everything will be printed and cheap and within reach. I should have thought that a reason to begin.

Our readers have since sent in entries of their own.

${commonplaceEntries.join('\n\n')}
`,
}

/**
 * The plainest body of the set: four paragraphs and a single emphasised word, without headings,
 * lists, pictures or quotations. The picture field is not repeated in the text, so on the article
 * page it occurs in the metadata alone and the body shows no image. Among the essays of harbour it
 * sorts third by export name, after commonplaceBook and nightTrains, which gives its feed item
 * index 2 and an age of 2 × 26 + 1 = 53 hours, whatever the published field says.
 */
export const walking: SampleArticle = {
  title: 'Notes on Walking Without Headphones',
  author: 'Tomasz Wren',
  site: 'harbour',
  slug: 'walking-without-headphones',
  published: '2025-09-18',
  picture: 'forest-mist-1',
  summary: 'Thirty days, the same four kilometres, nothing in the ears. A short report.',
  text: `
The first week was dull. I want to say so plainly, because people who write about silence tend to leave that out. I walked from my door to the allotments and back, and I missed my podcasts the way one misses a handrail.

In the second week I began to hear the route. There is a transformer by the school that hums a flat B. There is a dog at number 40 who barks at bicycles but not at prams. Under the railway bridge my own steps come back a little late, like a polite correction.

By the third week I had stopped listening *for* things. This is harder to describe. The walk had no content, and so it had room. Two problems that I had been carrying since spring solved themselves near the compost bins, both on a Tuesday.

I have gone back to headphones on the bus, which deserves them. But the four kilometres I keep bare. It turns out that I had not been short of time to think. I had been renting it out.
`,
}

/**
 * Brings a bulleted list and a two-column table. The shares add up to a whole, 31 + 22 + 19 + 9 +
 * 19 = 100, so changing one means adjusting another. The paragraph after the table quotes the
 * label of its fourth row, and the two should keep the same wording. The lists and rows need their
 * marker at the very start of the line, which is why the body is not indented to match the
 * surrounding code. The picture named in the metadata also stands in the text, so here it shows in
 * the body too.
 */
export const repairCafe: SampleArticle = {
  title: 'The Repair Café on Tallow Street',
  author: 'Priya Nandakumar',
  site: 'slowAtlas',
  slug: 'repair-cafe-tallow-street',
  published: '2025-06-07',
  picture: 'shapes-ember-2',
  summary:
    'On the first Saturday of the month, twelve volunteers mend what the neighbourhood carries in. About two thirds of it walks out working.',
  text: `
The queue starts before ten. A man holds a lamp like a sleeping child. A girl has brought a toy crane whose hook no longer comes down. Somebody's grandmother has a mixer in a pillowcase and will not let go of it until she has seen who is going to touch it.

Inside, the rules hang over the kettle:

- You stay with your thing while it is being mended.
- You hold the torch.
- If it cannot be saved, we tell you what it died of.

The last rule is the important one, says Marguerite Oduya, who used to service hospital equipment and now runs the electrical table. "People can bear that a toaster is dead. They can't bear not knowing. It makes them feel that things just happen."

![The electrical table, a little before closing.](shapes-ember-2)

Most faults are small. The café keeps a ledger, and last year's is pinned to the wall:

| Cause | Share |
| Worn cable or plug | 31 % |
| Dirt | 22 % |
| A part worth less than a coin | 19 % |
| Nothing wrong | 9 % |
| Beyond help | 19 % |

*Nothing wrong* is Marguerite's favourite. "They carry it here, they plug it in, it works. We say that it was frightened."

The crane's hook comes down at a quarter to twelve. The girl runs it up and down eleven times, to be sure, and then lets a stranger have a go.
`,
}

/**
 * Mixes HTML into the markup: the figure is an inline drawing on one line, so it needs no picture
 * file and contains no source address to rewrite. Its two curves meet at the point 130 35, where
 * the solid one ends and the dashed one begins; move one end and the other has to follow, or the
 * line breaks apart. The viewBox equals the stated width and height, so one unit is one pixel. The
 * list items combine numbers with bold openings. The last line links to the lighthouse essay by
 * its slug and title, both copied by hand.
 */
export const maps: SampleArticle = {
  title: 'How Maps Learned to Admit What They Don’t Know',
  author: 'Lucía Ferrán',
  site: 'slowAtlas',
  slug: 'maps-and-ignorance',
  published: '2024-11-22',
  picture: 'contours-moss-1',
  summary:
    'Monsters, cartouches and invented mountains once filled the empty parts of the map. Leaving them blank was one of the great inventions of cartography.',
  text: `
For most of its history the map abhorred a vacuum. Where the surveyor's notes ran out, the engraver went on: a range of hills like a row of molars, a lion, a wind with cheeks. Nobody was being dishonest. An empty space on a costly sheet looked like unfinished work.

## The mountains that weren't there

The Mountains of Kong crossed West Africa on nearly every good map for ninety years. They were drawn in 1798 to explain why a river turned as it did, and they were copied because they had been copied. In 1889 a French officer walked to where they should have been and found, as he wrote, *scarcely a rise*.

The lesson that map-makers took from such embarrassments was not to draw better mountains. It was to draw the edge of what they knew.

![Contour lines are a promise: between two of them, nothing much happens.](contours-moss-1)

## Three ways to say "perhaps"

A modern map has a whole grammar for doubt, and most of us read it without noticing.

1. **The dashed line.** A stream that dries up, a border that two countries draw differently, a path that somebody once took.
2. **The spacing.** On old sea charts the soundings stand close together where ships go and far apart where they don't. An area without figures isn't deep. It is unasked.
3. **The date.** Every chart carries the year of its survey. In parts of the southern ocean that year still begins with 18.

<figure><svg viewBox="0 0 240 80" width="240" height="80"><path d="M10 60 C 60 10, 90 70, 130 35" fill="none" stroke="#2f6f73" stroke-width="4"/><path d="M130 35 C 160 10, 190 60, 230 20" fill="none" stroke="#2f6f73" stroke-width="4" stroke-dasharray="7 7"/></svg><figcaption>Known, and less well known.</figcaption></figure>

The screens in our pockets have taken a step back here. They show a lane in a Greek village and a runway in Ohio with the same calm confidence, and when they are wrong they are wrong in the same clean typeface. A blue dot never blushes.

> What I would like is a map that gets fainter the longer ago somebody looked.

So said a harbour pilot to me in Vigo, tapping a sandbank that had moved since Christmas. He had drawn it in himself, in pencil, and beside it, in the oldest notation there is, a question mark.

*See also: [The Lighthouse Keepers Who Counted Birds](https://slowatlas.example/keepers-who-counted-birds).*
`,
}

/**
 * Prose under two second-level headings, with no list, table, quotation or picture in the body;
 * the picture field serves the metadata only. The hours in the title are picked up again in the
 * last paragraph, so the number has to stay the same in both. Its export name puts it between
 * commonplaceBook and walking, hence second among the essays in the feed of harbour and 27 hours
 * old there. Renaming the constant could move it, and with it the dates of its neighbours, even
 * though nothing in the article itself had changed.
 */
export const nightTrains: SampleArticle = {
  title: 'Eleven Hours to Lisbon: In Praise of the Night Train',
  author: 'Tomasz Wren',
  site: 'harbour',
  slug: 'in-praise-of-the-night-train',
  published: '2025-10-30',
  picture: 'hills-dusk-2',
  summary:
    'You lose a night and gain the distance. What flying takes out of a journey, the sleeper puts back.',
  text: `
At ten the attendant makes the beds, a conjuring trick with straps. At eleven the plain outside is a black sheet with one farmhouse pinned to it. At some hour that has no number the train stops where there is no station, and everybody on board lies awake together, listening to the same silence.

An aeroplane abolishes the country between two cities. The night train keeps it, but folds it up. You do not see Castile; you are rocked across it. In the morning the light comes from a different side, the announcements have changed their vowels, and there is a river where the mountains were.

## What it costs

It costs more than the flight, if you do not count the hotel. It takes longer, if you count sleep as time spent. I have stopped doing either.

## What it is for

The writer I shared a table with was on her way to a funeral. "I could have been there in two hours," she said. "But then I would have arrived in two hours." She needed the eleven. Some distances ought to be felt.
`,
}
