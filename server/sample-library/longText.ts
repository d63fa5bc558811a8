/*
 * Makes up a long travel text in Markdown by filling sentence templates from fixed word lists. One
 * seeded generator feeds each choice, from the template of a sentence to the place in a chapter
 * heading. The text therefore depends on the order of the draws and on the length of the lists: a
 * new entry or a moved draw gives another text for the same seed.
 */
import { seededRandom } from '../pictures/noise'

const places = [
  'the ferry landing',
  'a village of blue doors',
  'the second weir',
  'a paper mill',
  'the salt market',
  'an island with one house',
  'the lock-keeper’s garden',
  'a town that was mostly stairs',
  'the old customs post',
  'a chapel full of swallows',
  'the coal wharf',
  'a meadow under water',
  'the bridge at Harn',
  'a railway halt without rails',
  'the brickworks',
  'a row of beehives',
]
const people = [
  'a retired dredger',
  'the schoolmistress',
  'two brothers who shared a coat',
  'a woman with a crate of pears',
  'the harbour doctor',
  'a boy who was counting barges',
  'the last eel fisher',
  'a surveyor on holiday',
  'a nun with a very good telescope',
  'the ferryman’s aunt',
  'a man selling umbrellas',
  'the organist',
]
const weather = [
  'It had rained in the night',
  'The mist did not lift until noon',
  'A dry wind came down the valley',
  'The morning was so clear that it seemed rude to speak',
  'Thunder walked about behind the hills',
  'The heat lay on the water like a lid',
  'There was frost on the ropes',
]
const thoughts = [
  'A river is the only road that comes to meet you',
  'Nobody who lives beside moving water is ever quite sure of the date',
  'The map showed a straight line, and the river had not read it',
  'You can’t ask a river what it is for, but you can watch who waits for it',
  'Every town has its back to something, and here it was the hills',
  'What we call a bend is only the river changing its mind in public',
]
/**
 * A slot in braces has to be one of the names in `fill`, since an unknown one would make the call
 * there throw. The entries of the lists carry no full stop of their own, so the template supplies
 * it.
 */
const sentences = [
  '{weather}, and we reached {place} later than we had planned.',
  'At {place} we met {person}, who had an opinion about the water level and shared it.',
  'We tied up near {place} and ate what was left of the bread.',
  '“You should have come in the spring,” said {person}, as people along the river always say.',
  '{thought}.',
  'From there to {place} it is an hour with the current and an afternoon against it.',
  'I wrote down the name of every boat that passed, and there were {number}.',
  '{person} told us that the flood of ’{number} had stood as high as the second window, and showed us the line.',
  'There is a story about {place}, but it is told in three ways and I only believed the shortest.',
  'For {number} minutes nothing moved except a heron, and then the heron thought better of it.',
  'By evening the light had gone the colour of tea.',
  'We asked the way, though there was only one.',
  'Somebody had painted the depth on the pillar of the bridge, and somebody else had added: *allegedly*.',
  '{person} was mending a net at {place} and did not look up, which we took as a welcome.',
  'The oars had begun to sound like a sentence that we could nearly understand.',
  'Beyond {place} the banks grew higher and the conversation shorter.',
]

/** A travel book of any length: the same words for the same seed, and hardly a paragraph twice. */
export function writeLongText(chapters: number, wordsPerChapter: number, seed: number): string {
  // The chapters share this generator, so a chapter depends on how much was drawn before it.
  // Another `wordsPerChapter` can change the later chapters from their first word.
  const random = seededRandom(seed)
  // The index stays inside the list only while `random()` is below 1 and the list is not empty;
  // the `!` rests on both.
  const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)]!
  const sentence = () => {
    // The fillers are functions so that a slot draws only when it is met. With plain values, each
    // slot would use up five draws or more.
    const text = pick(sentences).replace(/\{(\w+)\}/g, (_, slot) => {
      const fill: Record<string, () => string> = {
        place: () => pick(places),
        person: () => pick(people),
        weather: () => pick(weather),
        thought: () => pick(thoughts),
        // Gives 11 to 90: a draw of 0 gives 11, and 0.5 gives 11 + 40 = 51.
        number: () => String(11 + Math.floor(random() * 80)),
      }
      return fill[slot]!()
    })
    // The capital is set after filling because a template may begin with a slot: "{person} told
    // us" becomes "a retired dredger told us" first.
    return text[0]!.toUpperCase() + text.slice(1)
  }
  return Array.from({ length: chapters }, (_, chapter) => {
    const paragraphs: string[] = []
    // The count grows in the body by whole paragraphs, so a chapter runs past its goal rather than
    // being cut: 45, 40 and 50 words for a goal of 100. A goal of 0 leaves the heading alone.
    for (let words = 0; words < wordsPerChapter; ) {
      const paragraph = Array.from({ length: 3 + Math.floor(random() * 5) }, sentence).join(' ')
      words += paragraph.split(' ').length
      paragraphs.push(paragraph)
    }
    // "the salt market" loses its article and becomes "## 1. Salt market" in the first chapter.
    // The empty lines between heading and paragraphs are what `renderMarkup` splits blocks at.
    const place = pick(places).replace(/^(the|a|an) /, '')
    return [`## ${chapter + 1}. ${place[0]!.toUpperCase()}${place.slice(1)}`, ...paragraphs].join(
      '\n\n',
    )
  }).join('\n\n')
}
