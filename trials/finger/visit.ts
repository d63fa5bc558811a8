import { PLACES } from '../../tests/tour/places'
import type { Walker } from './steps'

/** Those that a finger seldom comes into by chance. */
const ROOMS = [
  'PDF',
  'Video',
  'Notebook',
  'Player bar',
  'ManageTags screen',
  'ManageFeedSourcesInFeed screen',
  'SearchFilteredViewDocumentList screen',
  'Unsaved view',
  'SwipeActionsConfig screen',
]

const getWay = (name: string): (typeof PLACES)[string]['way'] => {
  const place = PLACES[name]
  return place ? [...getWay(place.from), ...place.way] : []
}

/** The way of the tour, from a fresh start. It may end early: the walk has deleted or moved documents. */
export async function visit({ phone, random }: Walker): Promise<string> {
  const room = random.pick(ROOMS)
  try {
    await phone.tap(phone.page.getByRole('tab', { name: 'Library', exact: true }))
    for (const step of getWay(room)) {
      await (typeof step === 'function' ? step(phone) : phone.tap(step))
    }
    return room
  } catch (error) {
    return `${room}, in vain: ${String(error).split('\n')[0]}`
  }
}
