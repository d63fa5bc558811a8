import { updateState } from '#/store/state/updateState'

/** Opens the designer of the highlight's picture, or closes it. */
export async function setGlintcardModalOpen(isOpen: boolean, highlightId?: string): Promise<void> {
  await updateState(
    (state) => {
      state.glintcardModalOpen = isOpen
      state.glintcardHighlightId = (isOpen && highlightId) || null
    },
    { eventName: 'set-glintcard-modal-open', isUndoable: false, userInteraction: 'click' },
  )
}
