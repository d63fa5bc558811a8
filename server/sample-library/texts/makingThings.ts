/*
 * Provides four English articles as separate constants, so that an importer picks one by name
 * instead of searching a list. Each pairs a few descriptive fields with a Markdown body, and
 * between them the bodies use headings, numbered lists, quotations, indented code and a picture,
 * which gives whatever displays them a varied diet. They set no language, which the articles in
 * otherLanguages.ts do, so the shared type has to leave that field optional. Several bodies refer
 * to their own parts by number or position, so a change in one paragraph can make another one
 * untrue.
 */
import type { SampleArticle } from '../sampleArticle'

/**
 * The parts of the text lean on one another. The summary speaks of three processes, and the
 * headings are numbered 1 to 3 by hand to match. The schedule repeats the forty minutes of rest
 * from the first section: mixing at 18:00, salt at 18:40. Two hours of folding then end at 20:40,
 * just before shaping at 21:00. The last paragraph blames "step 2" and "step 3", so a step added
 * before them would shift its advice to the wrong place.
 */
export const bread: SampleArticle = {
  title: 'Why Good Bread Needs Time, and What the Time Does',
  author: 'Dr. Hanne Birk',
  site: 'kitchen',
  slug: 'why-bread-needs-time',
  published: '2025-01-15',
  picture: 'shapes-clay-9',
  summary:
    'Flour, water and salt turn into bread through three slow processes that overlap. Once you know which one you are waiting for, the recipe explains itself.',
  text: `
A recipe that says "leave overnight" is keeping a secret from you. Overnight, three different things happen in the bowl, at three different speeds. Two of them you could hurry. The third you can't, and it is the one you taste.

## 1. The flour drinks

Flour is mostly starch with about a tenth of protein. Stir it into water and the proteins unfold, find one another and link into gluten, the net that will hold the gas. This needs no kneading at all, only patience: after forty minutes of rest a rough dough has done most of the work by itself. Bakers call the rest *autolyse*.

## 2. The yeast breathes

Yeast eats sugar and gives off carbon dioxide. How fast depends almost entirely on warmth.

| Temperature | Time to double |
| 30 °C | 1 hour |
| 24 °C | 2 hours |
| 18 °C | 5 hours |
| 4 °C | 2 days |

The rule of thumb is that every eight degrees halve the time. It also means that a recipe without a temperature isn't one.

## 3. The bacteria make it taste

In a sourdough, bacteria outnumber the yeast a hundred to one. They make lactic acid, which is mild, and acetic acid, which is sharp, and dozens of small molecules that smell of apples, butter and nuts. They are slow, and they keep working in the cold while the yeast nearly stops.

> Warmth gives you volume. Cold gives you flavour. A good baker uses both, in that order.

That is the reason for the night in the fridge. You are not making the dough wait. You are sending the yeast to bed so that the bacteria can work in peace.

## A schedule that respects all three

1. 18:00: mix 500 g flour, 350 g water, 100 g ripe starter. Rest.
2. 18:40: add 10 g salt, fold four times in two hours.
3. 21:00: shape, cover, into the fridge.
4. 08:00: bake in a closed, very hot pot for 20 minutes, then 25 minutes open.

If the loaf is flat, it was too cold in step 2. If it is sour and slack, it was too warm in step 3. If it is neither, call somebody and share it, because bread also has a fourth process, and that one starts as soon as it leaves the oven.
`,
}

/**
 * Four spaces of indentation make the two listings code blocks in Markdown; without them they
 * would run together as prose. The first listing stores the job's name before it charges, and the
 * next paragraph relies on that order and on there being two awaits: a stop between them leaves
 * the name stored, so a retry finds it and returns without charging. The second keeps its row lock
 * until the commit, so a worker that dies earlier rolls back and the row can be taken again.
 * Backticks around inline code are escaped because the body is a template literal.
 */
export const queues: SampleArticle = {
  title: 'A Queue Is a Promise',
  author: 'Mikael Aalto',
  site: 'plainText',
  slug: 'a-queue-is-a-promise',
  published: '2025-08-04',
  picture: 'shapes-ink-1',
  summary:
    'Putting work into a queue does not make it disappear. Four promises that every queue makes, and the forty lines of code that keep them.',
  text: `
Every team I have worked with has, at some point, fixed a slow page by putting the slow part into a queue. The page becomes fast. Three months later somebody asks why a customer never got an invoice, and we all learn what we had promised.

## What you said when you said "later"

A queue makes four promises, whether or not you wrote them down:

1. **It will happen.** Even if the machine restarts in between.
2. **It will happen once.** Or, if it happens twice, nobody will notice.
3. **It will happen soon.** For some value of soon that you can name.
4. **If it can't happen, somebody will hear about it.**

Most home-made queues keep the third on a good day.

## Doing it twice on purpose

You can't have "exactly once" between two machines. A worker may finish the job and die before saying so. What you can have is *at least once* and a job that doesn't mind. Give each job a name of its own and let the database remember the names:

    async function chargeOnce(job: Job): Promise<void> {
      const isNew = await db.insertIfMissing('done_jobs', job.id)
      if (!isNew) {
        return // somebody was here before us
      }
      await payments.charge(job.customer, job.amount)
    }

Look closely, though: if the process stops between the two awaits, the customer is never charged. The row and the effect must succeed together, which is why the most reliable queue is often a table in the database that you already have.

    begin;
    select id, payload from jobs
      where state = 'waiting' and due <= now()
      order by due
      limit 1
      for update skip locked;
    -- do the work in this transaction
    update jobs set state = 'done' where id = :id;
    commit;

The words \`skip locked\` do the magic: two workers never see the same row, and neither of them waits.

## The number that matters

Don't graph the length of the queue. A queue of ten thousand can be healthy and a queue of three can be on fire. Graph the *age of the oldest job*. It is the only figure that a customer would understand.

> If you can't say how old the oldest job may be, you don't have a queue. You have a drawer.

## When not to

Some slow pages should just be slow. A person who presses "Delete my account" and sees a spinner for two seconds has learned something true. Tell them "Done!" at once and put the deletion into a drawer, and you have made a promise that only a very good queue can keep.
`,
}

/**
 * The text is about error messages, as its slug says; the constant's name is only what importers
 * use. The summary, the three questions and the quoted example keep one order, so they have to
 * change together: the photo is over 20 MB and wasn't sent (what happened), the text is saved
 * (what it means), choose a smaller photo (what to do). The good message is a quotation and the
 * bad one an indented code block, which keeps the two apart on the page as well.
 */
export const passwords: SampleArticle = {
  title: 'The Error Message Is Part of the Product',
  author: 'Mikael Aalto',
  site: 'plainText',
  slug: 'error-messages',
  published: '2025-11-12',
  picture: 'shapes-frost-6',
  summary:
    'A good message says what happened, what it means for you, and what to do now. In that order.',
  text: `
"Something went wrong." Yes. We had gathered.

A person who meets an error has three questions, and they come in a fixed order. *What happened? Is my work lost? What do I do now?* A message that answers all three can be one line long:

> The photo is larger than 20 MB, so it wasn't sent. Your text is saved. Choose a smaller photo or send it without one.

Here is the same event, as written by somebody who was thinking about the program:

    Upload failed: 413 Payload Too Large (request id 8f3c)

The second isn't useless. It belongs in the log. The mistake is to show a person the line that was written for a colleague.

## Three habits

- Write the message before the code that needs it. You will find cases that you would have missed.
- Never blame. "Invalid date" is an accusation; "Use a date like 24 May" is help.
- Keep the number, but small, and last. Support will ask for it.

The best error message I ever saw was on a ticket machine in Turku. It said: *I am out of paper. The machine to your left is not.*
`,
}

/**
 * The picture within the text is addressed by the bare name "hills-frost-3", the same as in the
 * picture field, and not by a path or a file name. Plain Markdown would take it for a relative
 * address, so the name has to be turned into an image before or during display. The field is
 * checked against its type, but the name in the string isn't, so a renamed picture must be changed
 * in both places. The text also speaks of the author's team by surname, which ties it to the
 * author field.
 */
export const glaciers: SampleArticle = {
  title: 'What a Glacier Sounds Like',
  author: 'Dr. Amara Osei',
  site: 'smallHours',
  slug: 'what-a-glacier-sounds-like',
  published: '2025-07-21',
  picture: 'hills-frost-3',
  summary:
    'Air that was trapped when the Roman Empire was young pops out of melting ice with a noise like frying bacon. Oceanographers have learned to read it.',
  text: `
Lower a microphone into a fjord beside a melting glacier and you will hear one of the loudest natural places in the sea. It doesn't groan, as one might expect. It sizzles.

The noise comes from bubbles. Snow that falls on a glacier holds air; as more snow presses on it, the air is squeezed into pockets at up to twenty times the pressure of the atmosphere. When the ice melts under water each pocket bursts with a snap. A cubic metre of old ice makes some millions of them.

## A thermometer made of noise

Because each snap is a little melting, the loudness of the fjord tells how fast the ice is going. That matters, since the front of a glacier is a poor place for instruments: it falls on them. A microphone can sit two kilometres off and listen.

![The front of the glacier in the last light of August.](hills-frost-3)

There are complications. Warm, salty layers bend the sound. Whales join in. And seals, which hide from killer whales in the din, are noisy lodgers. But over a summer the curve of loudness follows the curve of melting closely enough to be useful.

> The air you hear was last free when nobody on earth had seen a printed page.

At the end of a day's recording, Osei's team keeps a custom that has no scientific value. Somebody puts a lump of glacier ice into a glass of water, and everyone leans in, and nobody speaks until it has finished.
`,
}
