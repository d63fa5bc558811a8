import type { Library } from '../library/library'

/** The least that apps need; the rest comes when the new account is set up. */
export function startNewLibrary(library: Library): void {
  library.change((draft) => {
    draft.putMember('settings', {
      defaultPage: 'library',
      documentLocations: ['feed', 'new', 'later', 'archive'],
      isWhisperkindEnabled: true,
      web: { isAutoHighlightingEnabled: true },
    })
    draft.putMember('rssFoldersAndItems', [])
    draft.putMember('isChunkingEnabled', true)
    draft.putMember('onboardedAt', null)
  })
}
