/*
 * Supplies the posts of sites that have a written feed of their own instead of one made from
 * articles. The sample web looks an entry up by its site and takes the description and posts from
 * it, turning each text from markup into HTML on request. The posts store no dates: age follows
 * from position, so a post added at the top is dated 1 hour back and pushes each post below it
 * back by another 26 hours. Code spans inside the texts need escaped backticks, because the texts
 * are template literals themselves.
 */
import type { PictureName } from '../../pictures/paintPicture'
import type { SiteName } from '../sampleArticle'

/**
 * One entry per site: the lookup stops at the first match, so a second entry for the same site
 * would not be served. Posts have no slug or address; the address is derived from the site's host
 * and the title, which means that retitling a post can make it a new item for a feed reader, and
 * that titles should differ within a site. The picture is optional, and neither it nor the author
 * is written into the RSS by the sample web, which reads only title and text. An empty description
 * would be used as it is, since the fallback there covers only a missing one.
 */
export interface SampleFeed {
  site: SiteName
  description: string
  author: string
  posts: { title: string; picture?: PictureName; text: string }[]
}

/** Newest first. */
export const feeds: SampleFeed[] = [
  {
    site: 'smallHours',
    description: 'Short notes on science, written after the children are asleep.',
    author: 'Dr. Amara Osei',
    posts: [
      {
        title: 'Why your shower curtain attacks you',
        picture: 'sea-frost-2',
        text: `
You step in, you turn the water on, and the curtain leans over to touch your leg. There are four explanations in the literature. The best one treats the spray as a small storm: the drops drag air down with them, the air curls round into a flat whirl, and the middle of a whirl is a place of low pressure.

The cure is a heavier hem, or a bath.`,
      },
      {
        title: 'The tree that is also a clock',
        picture: 'forest-moss-2',
        text: `
An aspen in my street drops its leaves on the same day each year, give or take three. It does not feel the cold; it counts the dark. A pigment in the leaf changes shape in the light and slowly changes back at night, so a long night leaves a mark that a short one doesn't.

The street lamp beside it holds on to its leaves for two weeks more.`,
      },
      {
        title: 'Ice is slippery and nobody agreed why',
        text: `
The schoolbook says that your skate melts the ice by pressing on it. The sums say that you would have to weigh as much as a bus. Friction helps, but ice is slippery even when you stand still.

What seems to be true is that ice is never quite frozen on top. The outermost molecules have nobody above them to hold on to, and they roll about like marbles.`,
      },
      {
        title: 'A spoonful of soil',
        picture: 'leaves-moss-5',
        text: `
A teaspoon of good garden soil holds more living things than there are people on earth, and most of them have no name. We have sent robots to taste the dust of Mars. Nobody has finished the inventory of a flower pot.`,
      },
      {
        title: 'How cats land, and who paid for it',
        text: `
A falling cat bends in the middle, so that it becomes two cats turning in opposite directions about different axes. Neither half breaks the law of angular momentum, and the whole ends feet down.

This was settled in 1894 by a French physiologist with a very fast camera. The last picture shows the cat looking at him.`,
      },
      {
        title: 'The sound of a shell',
        picture: 'sea-dusk-4',
        text: `
It isn't the sea, and it isn't your blood. It is the room. A shell is a bad flute: it picks a few notes out of the noise around you and makes them louder. In a truly silent room it has nothing to say.`,
      },
      {
        title: 'Moonlight is the colour of the road',
        picture: 'planet-night-2',
        text: `
The moon reflects about twelve per cent of the light that falls on it, roughly as much as worn asphalt. It looks white because everything around it is black. We have been writing poems to a car park.`,
      },
      {
        title: 'Onions, chemically speaking',
        text: `
An onion keeps two harmless things in two separate rooms. Your knife knocks down the wall. Together they make a gas, the gas finds the water in your eye, and there it becomes a whisper of sulphuric acid.

Chill the onion and the gas stays home. Or cry. It is only a vegetable defending itself.`,
      },
      {
        title: 'What a yawn is for',
        text: `
We don't know. It isn't oxygen: people in rich air yawn just as much. It may cool the brain. It may tell the group that it is time to sleep. You have probably yawned since the second sentence, which is the only result that everybody can repeat.`,
      },
      {
        title: 'The shortest day isn’t the darkest morning',
        picture: 'hills-dawn-1',
        text: `
The sun rises latest about two weeks after the solstice. The earth runs a little faster along its path in January, so noon itself comes later each day, and it drags the mornings with it. The evenings have been getting lighter since the middle of December. Look up.`,
      },
    ],
  },
  {
    site: 'plainText',
    description: 'Software, explained slowly.',
    author: 'Mikael Aalto',
    posts: [
      {
        title: 'Delete the flag',
        picture: 'shapes-ink-4',
        text: `
Every feature flag is a fork in the road, and you maintain both roads. Ten flags make a thousand and twenty-four programs, of which you have tested two.

Write the date of its funeral beside each flag on the day it is born.`,
      },
      {
        title: 'The cheapest test',
        text: `
Before you write a test, read the code aloud to somebody. If you hear yourself say "and normally this can't happen", you have found the test.`,
      },
      {
        title: 'Names are for the next person',
        text: `
\`data2\` was clear to me on the day I wrote it. There had been a \`data\`, and then there was another.

A good name answers the question that a stranger would ask. Not *what is it made of* but *what would I want it for*: not \`userMap\` but \`usersByEmail\`.`,
      },
      {
        title: 'Time zones, the short version',
        picture: 'contours-frost-4',
        text: `
- Store the moment in UTC.
- Store the place as a name, not as a number of hours.
- A birthday isn't a moment. Neither is "nine o'clock every morning".
- If you are adding 24 hours to get to tomorrow, you are wrong twice a year.`,
      },
      {
        title: 'In praise of the boring database',
        text: `
It is older than some of the people who use it. It has one file. It will be readable when I retire. Whenever I have replaced it by something exciting, I have spent the following year writing, badly, the things that it did while I wasn't looking.`,
      },
      {
        title: 'Reading code is a different skill',
        picture: 'city-night-2',
        text: `
We teach writing and hope that reading comes along by itself. Try this: take a function that you don't know, and write down what it does in one sentence *before* you change it. Half of the bugs I have made in my life would not have survived that sentence.`,
      },
      {
        title: 'Caches lie politely',
        text: `
A cache is a colleague who answers quickly and confidently about how things were a while ago. Lovely to have. But always ask them one thing: *when did you last look?*`,
      },
      {
        title: 'The log line that saved a weekend',
        text: `
It said: \`skipped 0 of 0 files\`. Not an error. But somebody had thought that a person might like to know about the zero, and on a Saturday in March that person was me.`,
      },
      {
        title: 'Small commits, kind commits',
        text: `
A commit is a letter to whoever is awake at three in the morning two years from now, looking for the line that broke the invoices. Keep it short. Say why. Sign it with something better than "fixes".`,
      },
      {
        title: 'What the progress bar knows',
        picture: 'shapes-frost-6',
        text: `
Nothing, usually. The one I am proudest of had three steps with names: *Reading your photos. Sorting them. Nearly there.* People rated it faster than the old one. It was two seconds slower.`,
      },
    ],
  },
  {
    site: 'kitchen',
    description: 'What really happens in the pan.',
    author: 'Dr. Hanne Birk',
    posts: [
      {
        title: 'Salt the water, and here is how much',
        picture: 'shapes-ember-8',
        text: `
"Like the sea" is a myth, and a dangerous one: the sea has 35 grams in a litre. Pasta wants ten. Put it in whenever you like; it makes no difference to the boiling that a kitchen thermometer could find.`,
      },
      {
        title: 'Why the second pancake is better',
        text: `
The first one is a measurement. The pan looks hot before it is evenly hot, and the first spoon of batter finds the cold places for you. Eat it standing up. Cooks have a right to the evidence.`,
      },
      {
        title: 'Brown is a flavour',
        picture: 'shapes-clay-9',
        text: `
Above 140 degrees sugars and proteins start to make hundreds of things that weren't there before. Water boils at 100. That is the whole reason for drying a steak before you fry it: as long as anything is wet, nothing can be brown.`,
      },
      {
        title: 'Egg whites remember',
        text: `
Beat them in a bowl with a trace of fat and they will sulk. The fat sits where the protein wanted to stretch. Wipe the bowl with a cut lemon, and tell nobody that it was chemistry.`,
      },
      {
        title: 'A short theory of leftovers',
        text: `
Stews improve overnight because the flavours go on wandering from where they are to where they aren't. Salads get worse for exactly the same reason.`,
      },
      {
        title: 'Put the lid on',
        text: `
An open pot of boiling water loses most of its heat as steam. With the lid on you need about a third of the gas. There is no second paragraph to this; put the lid on.`,
      },
      {
        title: 'The knife is the recipe',
        picture: 'shapes-frost-8',
        text: `
Cut a carrot into coins and it is done in eight minutes. Cut it into matchsticks and it is done in two, and tastes sweeter, because more of it has met the butter. Before you change the spices, change the shape.`,
      },
      {
        title: 'Resting isn’t for the cook',
        text: `
Meat that has just left the oven is still cooking: the outside is passing its heat inwards like a secret. Ten minutes later the middle is four degrees warmer and the juice has thickened enough to stay where you want it.`,
      },
    ],
  },
]
