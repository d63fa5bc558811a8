/*
 * Turns the library's tree of bookmarks into the app's outline, level by level, resolving each
 * destination to a page on the way.
 */
import type { OutlineEntry } from '#/pdf-frame/messages'
import { getPdf } from '#/pdf-frame/viewer'

type Destination = string | unknown[] | null

interface Bookmark {
  title: string
  dest: Destination
  items: Bookmark[]
}

export const getOutline = async (): Promise<OutlineEntry[]> =>
  describe((await getPdf().getOutline()) ?? [])

const describe = (bookmarks: Bookmark[]): Promise<OutlineEntry[]> =>
  Promise.all(
    bookmarks.map(async ({ title, dest, items }) => ({
      title,
      // One entry that leads nowhere must not cost the whole outline.
      page: await findPage(dest).catch(() => null),
      children: await describe(items),
    })),
  )

async function findPage(destination: Destination): Promise<number | null> {
  const pdf = getPdf()
  const [target] =
    (typeof destination === 'string' ? await pdf.getDestination(destination) : destination) ?? []
  // Asked before the test for a missing target, since index 0 is falsy and yet means page 1. Other
  // targets are references that the library must look up.
  if (typeof target === 'number') {
    return target + 1
  }
  return target ? (await pdf.getPageIndex(target)) + 1 : null
}
