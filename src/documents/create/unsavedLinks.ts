import { globalState } from '#/store/state/globalState'
import type { UnsavedLink } from '#/store/state/stateTree'
import { updatePropertyInClientState } from '#/store/state/updateState'

/** Before it is saved: the app may end meanwhile, and then goes on with it at its next start. */
export const noteLink = (link: UnsavedLink): Promise<void> =>
  change((links) => [...links.filter(({ url }) => url !== link.url), link])

export const forgetLink = (url: string): Promise<void> =>
  change((links) => links.filter((it) => it.url !== url))

/** What has been forgotten meanwhile, as with its account, stays so. */
export const markLinkAsFailed = (url: string): Promise<void> =>
  change((links) => links.map((it) => (it.url === url ? { ...it, hasFailed: true } : it)))

async function change(getNext: (links: UnsavedLink[]) => UnsavedLink[]): Promise<void> {
  const { unsavedLinks } = globalState.getState().client
  await updatePropertyInClientState('unsavedLinks', getNext(unsavedLinks), {
    eventName: 'unsaved-links-updated',
    userInteraction: null,
    isUndoable: false,
  })
}
