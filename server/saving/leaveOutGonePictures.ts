import { difference } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { isGone } from './fetchFromWeb'
import { listPictures } from './getKeptShare'

/** Of a hundred, some tell of all. */
const MOST_ASKED_FOR = 8

/** A site that is renewed gives its pictures new addresses, and the old ones need not be kept once none is there. */
export async function leaveOutGonePictures(saved: string, now: string): Promise<string> {
  const text = parseFragment(saved)
  const [earlier, present] = [saved, now].map(listPictures) as [string[], string[]]
  // A film in a frame of its own answers as a page does.
  const frames = [...text.querySelectorAll('iframe, embed')].flatMap((it) =>
    listPictures(it.outerHTML),
  )
  const lost = difference(earlier, present, frames)
  if (lost.length === 0) {
    return saved
  }
  const answers = await Promise.all(lost.slice(0, MOST_ASKED_FOR).map(isGone))
  if (!answers.every(Boolean)) {
    return saved
  }
  for (const picture of text.querySelectorAll('[src]')) {
    if (lost.includes(listPictures(picture.outerHTML)[0]!)) {
      picture.remove()
    }
  }
  return text.innerHTML
}
