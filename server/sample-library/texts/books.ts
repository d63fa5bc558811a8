/*
 * Holds the content from which the sample EPUB and PDF downloads are made. Books are lists of
 * chapters whose text is one markup string; the report is a tree of sections with plain paragraphs
 * and no markup. The route code picks the constants up by name and hands each whole to its
 * generator, so the shapes here have to keep matching what makeEpub and makePdf accept. One book
 * is written out by hand, the other has its text generated while the module loads.
 */
import type { PictureName } from '../../pictures/paintPicture'
import { writeLongText } from '../longText'

/**
 * The cover picture is checked against the known picture names, but language and published are
 * plain strings: the compiler accepts any text there, so keep to a language tag such as en and to
 * the year-month-day form used below. Unlike an article, a book must state its language. It has no
 * slug either; its address comes from the key under which the sample web registers it. Chapters
 * are an array, so their order is part of the content.
 */
export interface SampleBook {
  title: string
  author: string
  language: string
  published: string
  picture: PictureName
  summary: string
  chapters: { title: string; text: string }[]
}

/**
 * Written by hand so that the chapters between them use many kinds of markup: pictures,
 * subheadings and emphasis, a quotation, a numbered list. Pictures inside a text are given by bare
 * name, without folder or ending, and sit in a string, so the compiler does not check them as it
 * checks the cover field; a misspelt one goes unnoticed here. The first chapter reuses the cover
 * picture, the last brings in a different one. Blank lines divide paragraphs and must survive any
 * reformatting, as must the unindented line starts, since the template literal keeps all spaces.
 */
export const apprentice: SampleBook = {
  title: 'The Surveyor’s Apprentice',
  author: 'Lucía Ferrán',
  language: 'en',
  published: '2023-09-01',
  picture: 'hills-ember-5',
  summary:
    'A short novel about a girl, a chain sixty-six feet long, and a valley that would not hold still.',
  chapters: [
    {
      title: 'The Chain',
      text: `
The surveyor came to Oldwater in the spring that I was thirteen, with a mule, a brass telescope on three legs, and a chain. He needed somebody to hold the other end of it.

"It is sixty-six feet," he said. "It has a hundred links. You will stand where I tell you and you will not have opinions."

I have had opinions all my life, but I wanted the money.

![Oldwater from the south, as it was.](hills-ember-5)

We began at the church door, because in those days everything did. He looked through the brass, I walked until the chain was tight, he waved, I pushed a pin into the ground. Then we did it again. By evening we had measured the street that I had lived on since I was born, and it was shorter than I had thought.

"They always are," said the surveyor.

## What he wrote down

He kept a book with a strap round it. On the left page he wrote numbers. On the right he drew what the numbers were about: a wall, a well, a gate that hung crooked. He drew Mrs. Pell's geese, very small, and beside them, in tiny letters, *hostile*.
`,
    },
    {
      title: 'The Hill That Moved',
      text: `
In the third week the figures stopped agreeing.

We had measured the hill behind the mill on a Monday, and on the Thursday we looked back at it from the other side, and it stood eleven feet further east. The surveyor cleaned the telescope. He counted the links of the chain, all hundred. He looked at me.

"I stood where you told me," I said.

We measured it again. Now it was fourteen feet.

> A hill may be high or low. It may be in the way. What a hill may not be is somewhere else.

He said this to the mule, who had the sense not to answer.

That night I lay awake and thought about what everybody in Oldwater knew and nobody had told him, because he hadn't asked: that the cellars on Mill Lane had to be dug out each spring, and that the door of the Heron had been rehung three times in my life, always on the same side.
`,
    },
    {
      title: 'Opinions',
      text: `
"It goes towards the river," I told him at breakfast. "It always has. A bit each year, and more when it rains."

He put down his spoon. I waited to be reminded of our agreement.

"How much more?" said the surveyor.

So I told him about the cellars, and he wrote it on the left page, where the numbers went. I told him about the door of the Heron. He asked who would know about the year of the flood, and I took him to Mrs. Pell, and her geese let him through.

1. In her grandmother's time the mill had stood on dry ground.
2. In her mother's time you could fish from its window.
3. In her own they had moved the wheel to the other side.

"That," said the surveyor on the way home, "is the best survey I have ever been given." He walked a while. "You may have opinions on weekdays."
`,
    },
    {
      title: 'The Map of Oldwater',
      text: `
They had wanted a map for the railway. A line was to come through the valley, straight and level, and it needed a place to stand.

He drew it at our kitchen table. It took nine days. He drew the street, shorter than I had thought, and the church, and the crooked gate. When he came to the hill he stopped for a whole afternoon.

Then he took a finer pen and drew it three times, each outline a little further east, like something seen by a person who is shaking their head. Under each he wrote a year. The last year had not happened yet.

![The sheet as it hangs in the county hall today.](contours-clay-3)

The railway went round. You can see it from the train: a long, slow bend that has no reason, unless you know.

## Afterwards

He left me the chain. I have used it for forty years. It is sixty-six feet and a quarter of an inch by now, because everything moves a little, and I write that down too.
`,
    },
  ],
}

/**
 * Has no declared type, so its shape is inferred and gets checked only where it is passed to
 * makePdf; a missing field is reported there and not here. Section numbers are typed into the
 * headings, with the summary left unnumbered, so inserting a section means renumbering the later
 * ones by hand. The figures have to agree across sections as well: the quietest room is at 31
 * decibels and the favourite 9 louder, which makes 40, and the summary's quietest room is the one
 * called D further down.
 */
export const report = {
  title: 'How Quiet Is a Library? A Year of Measurements',
  author: 'P. Nandakumar and T. Wren',
  published: '2024-06-01',
  summary:
    'Sound levels in four reading rooms over twelve months. The quietest room was not the one where people said that they could concentrate.',
  sections: [
    {
      heading: 'Summary',
      paragraphs: [
        'We measured the sound level in four public reading rooms for a year and asked 612 readers how well they could concentrate. The quietest room, at 31 decibels, was rated third. The room that readers liked best was 9 decibels louder and contained a clock, a radiator and a view of a street.',
      ],
    },
    {
      heading: '1. Why we asked',
      paragraphs: [
        'Libraries spend a good deal of money on silence. Carpets, doors and signs all serve one figure on one instrument. We wanted to know whether the figure is what readers come for.',
        'Earlier work has looked at offices and at schools, where noise mostly means speech. A reading room is different: hardly anybody speaks, and what remains is paper, chairs, coats and weather.',
      ],
    },
    {
      heading: '2. What we did',
      paragraphs: [
        'In each room a microphone hung at the height of a seated head. It stored one value a second and no speech. On forty days, chosen by lot, readers who left the room were asked a single question: how well could you concentrate, from one to ten?',
        'The rooms were a modern study hall (A), a nineteenth-century dome (B), a branch library above a bakery (C) and a basement with perfect insulation (D).',
      ],
    },
    {
      heading: '3. What we found',
      paragraphs: [
        'Room D was the quietest by a wide margin. Readers described it as "like being under water" and left after 48 minutes on average. In room C they stayed for two hours and ten minutes. When the bakery closed for its holidays, the level fell by four decibels, and so did the ratings.',
        'What disturbed people was not sound but surprise. A room with a steady, uneven murmur hides the dropped pencil; a silent room puts it on a stage.',
      ],
    },
    {
      heading: '4. What we suggest',
      paragraphs: [
        'Do not buy more silence than you need. Oil the doors, leave the clock, and open the window in the afternoon. And if there is a bakery downstairs, be kind to it.',
      ],
    },
  ],
}

/**
 * A single chapter whose text is generated instead of written. The call runs once, when the module
 * is first imported, and each later EPUB request reuses the resulting string. Its cost therefore
 * falls on loading, and an exception in it would make the import fail, and with it the sample web
 * that depends on this module. The chapter has the short title, without the subtitle that the book
 * carries.
 */
export const slowWater: SampleBook = {
  title: 'Slow Water: Six Letters from a Barge',
  author: 'Ruben Lindqvist',
  language: 'en',
  published: '2019-04-01',
  picture: 'sea-frost-6',
  summary: 'What a river tells you when you have no engine.',
  chapters: [{ title: 'Slow Water', text: writeLongText(6, 700, 3) }],
}
