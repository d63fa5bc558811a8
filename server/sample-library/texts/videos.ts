/*
 * Supplies two kinds of sample that aren't articles: videos with a timed transcript, and short
 * posts. The two share no type and don't refer to each other; each has its interface followed by
 * its array. Time is the thing to watch in the videos, because the lines of a transcript make
 * sense only in order and within the video's length.
 */
import type { PictureName } from '../../pictures/paintPicture'

export interface SampleVideo {
  /** As the video host names it. */
  id: string
  title: string
  author: string
  published: string
  picture: PictureName
  summary: string
  /**
   * The whole length, which has to lie beyond the last start in the transcript. Lines store no
   * end, so a line lasts until the next one starts, and the last until this value: 86 to 94 in the
   * first video, 53 to 61 in the second.
   */
  seconds: number
  /** What is said, line by line, with the second at which it begins. */
  transcript: [start: number, text: string][]
}

/**
 * Starts rise from 0 and may have fractions, so the line being spoken is the last one whose start
 * isn't later than the current time. At second 20 of the clock video that is the line from 19, as
 * the next begins at 24.5.
 */
export const videos: SampleVideo[] = [
  {
    id: 'clkTk0bench',
    title: 'How a Mechanical Clock Keeps Time',
    author: 'The Bench',
    published: '2025-09-02',
    picture: 'shapes-ink-7',
    summary: 'A weight wants to fall. A clock is the art of letting it fall one tooth at a time.',
    seconds: 94,
    transcript: [
      [0, 'This is a clock with nearly everything taken out of it.'],
      [4.5, 'There is a weight, a wheel, and something that swings.'],
      [9, 'The weight wants to fall, and if I let it, the wheel spins like this.'],
      [15.2, 'That is a very good motor and a very bad clock.'],
      [19, 'So we add the escapement: two small hooks on a rocking arm.'],
      [24.5, 'Each time the pendulum swings, one hook lets go and the other one catches.'],
      [30.8, 'One tooth passes. That is the tick.'],
      [34, 'The pendulum swings back, the hooks change places. That is the tock.'],
      [39.6, 'Now here is the clever part.'],
      [42, 'As each tooth slips off, it gives the hook a tiny push.'],
      [
        47.5,
        'That push keeps the pendulum going, so the clock drives the thing that holds it back.',
      ],
      [54.3, 'How long is a swing? Nearly all that matters is the length of the rod.'],
      [60, 'Ninety-nine centimetres and a bit, and you have one second.'],
      [
        65.7,
        'In summer the rod grows by the width of a hair, and the clock loses a minute a month.',
      ],
      [72.4, 'That is why old clocks have a small nut down here.'],
      [77, 'Half a turn up in June. Half a turn down in October.'],
      [82.5, 'And that is really all there is to it.'],
      [86, 'A thing that wants to fall, and a thing that says: not yet.'],
    ],
  },
  {
    id: 'knf4Mnutes1',
    title: 'Sharpening a Kitchen Knife in Four Minutes',
    author: 'Kitchen Physics',
    published: '2025-10-19',
    picture: 'shapes-frost-8',
    summary: 'One stone, one angle, and a marker pen that shows what you are doing.',
    seconds: 61,
    transcript: [
      [0, 'You need a stone, some water and, strangely, a marker pen.'],
      [5.1, 'Paint the edge of the knife black. Both sides.'],
      [10, 'Lay it on the stone and lift the back by about two coins.'],
      [16.4, 'Push, as if you wanted to cut a thin slice off the stone.'],
      [21.8, 'Now look. Where the black is gone, you have ground.'],
      [27, 'If only the shoulder is bright, lift a little more.'],
      [32.5, 'If only the very edge is bright, lower it.'],
      [37.2, 'When the whole line shines, turn the knife over.'],
      [42, 'Ten strokes here, ten there, then five, then one.'],
      [47.9, 'Test it on a tomato, never on your thumb.'],
      [53, 'If the tomato doesn’t notice, you are done.'],
    ],
  },
]

export interface SampleTweet {
  /**
   * A string because 19 digits are more than a JavaScript number holds exactly. As numbers, both
   * ids below would round to 1790000000000000000 and become the same.
   */
  id: string
  author: string
  /**
   * Without the leading @, which whoever shows it has to add.
   */
  handle: string
  published: string
  text: string
}

/**
 * The higher id has the earlier date, so ids don't give the order in time. The authors' names are
 * typed again here and in makingThings.ts, so a new spelling has to be made in both.
 */
export const tweets: SampleTweet[] = [
  {
    id: '1790000000000000001',
    author: 'Mikael Aalto',
    handle: 'mikaelaalto',
    published: '2025-11-20',
    text: 'Wrote a comment to explain a clever line. Deleted the clever line. Kept the comment as the name of a function. This is, I think, the whole job.',
  },
  {
    id: '1790000000000000002',
    author: 'Dr. Amara Osei',
    handle: 'amaralistens',
    published: '2025-11-02',
    text: 'Fieldwork, day 19: the hydrophone picked up a seal snoring. Nobody on the team is willing to call this noise.',
  },
]
