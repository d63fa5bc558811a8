import { parseFragment } from '../content/contentDom'
import { isGone } from './fetchFromWeb'
import { listPictures } from './getKeptShare'

/**
 * A site that is renewed gives its pictures new addresses. Where none of those that a saved text has alone is there any
 * more, they need not be kept.
 */
export async function leaveOutGonePictures(saved: string, now: string): Promise<string> {
  const present = listPictures(now)
  const text = parseFragment(saved)
  const lost = [...text.querySelectorAll('[src]')].filter(
    ({ outerHTML }) => !listPictures(outerHTML).every((it) => present.includes(it)),
  )
  for (const picture of lost) {
    if (!(await isGone(picture.getAttribute('src')!))) {
      return saved
    }
    picture.remove()
  }
  return text.innerHTML
}
