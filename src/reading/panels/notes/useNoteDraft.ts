import { debounce } from 'lodash-es'
import { useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react'
import { useLiveValueRef, useStatePlusLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { useAppEvent } from '#/foundations/useAppEvent'
import {
  followStoredNote,
  getUnsavedNote,
  markAsSent,
  type NoteDraft,
  type StoredNote,
  typeInto,
} from '#/reading/panels/notes/noteDraft'
import { forgetSavedNote, keepTypedNote } from '#/reading/panels/notes/typedNote'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { useIsComposing } from '#/ui/text/useIsComposing'

const logger = makeLogger('useNoteDraft')

const TYPING_PAUSE_MS = 1500
/** Each save goes to the server, too. */
const LONGEST_WAIT_MS = 10_000
/** Until then nobody else's words come into the field. */
const REST_MS = 3000
const FAILURE_TOAST_MS = 10_000

interface NoteDraftOptions extends StoredNote {
  save: (ownerId: string, text: string, knownText: string) => Promise<unknown>
}

/**
 * The text of a note field. It is saved when the typing pauses or has gone on for a while, when the field turns
 * to another record or to none, when it goes away, and when the app leaves the screen.
 */
export function useNoteDraft({ ownerId, text: storedText, save }: NoteDraftOptions) {
  const [draft, setDraft, latestDraft] = useStatePlusLiveValueRef<NoteDraft>({
    ownerId: null,
    text: '',
  })

  const latestSave = useLiveValueRef(save)
  const saveDraft = useCallback(() => {
    const note = getUnsavedNote(latestDraft.current)
    if (!note) {
      return
    }
    setDraft(markAsSent)
    const save = async () => {
      await latestSave.current(note.ownerId, note.text, note.knownText)
      forgetSavedNote(note)
    }
    save().catch((error) => {
      logger.error('Could not save a note', { error })
      createToast({
        content: 'Your note could not be saved',
        category: 'error',
        duration: FAILURE_TOAST_MS,
        buttonText: note.text ? 'Copy note' : undefined,
        onButtonClick: () => void copyTextToClipboard(note.text),
      })
      setDraft((current) =>
        current.ownerId === note.ownerId ? { ...current, sentText: undefined } : current,
      )
    })
  }, [])

  const [isWriting, setIsWriting] = useState(false)
  const isComposing = useIsComposing()
  const restSoon = useMemo(() => {
    const restLater = debounce((): void => {
      isComposing() ? restLater() : setIsWriting(false)
    }, REST_MS)
    return restLater
  }, [isComposing])
  useEffect(() => () => restSoon.cancel(), [restSoon])

  // No letter may fall between a new text and its showing.
  useLayoutEffect(() => {
    if (latestDraft.current.ownerId !== ownerId) {
      saveDraft()
    }
    setDraft((current) => followStoredNote(current, { ownerId, text: storedText }, { isWriting }))
  }, [ownerId, storedText, isWriting, saveDraft])

  useEffect(() => {
    const note = getUnsavedNote(draft)
    const isSaved = draft.wasTypedIn && draft.sentText === undefined
    if (note || isSaved) {
      keepTypedNote(note)
    }
  }, [draft])

  const saveSoon = useMemo(
    () => debounce(saveDraft, TYPING_PAUSE_MS, { maxWait: LONGEST_WAIT_MS }),
    [saveDraft],
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies(draft.text): the pause begins anew with each letter
  useEffect(() => void saveSoon(), [draft.text, saveSoon])
  useEffect(() => () => saveSoon.cancel(), [saveSoon])

  const isInFront = globalState(({ mobileAppState }) => mobileAppState === 'active')
  useEffect(() => {
    if (!isInFront) {
      // The system may end an app that isn't in front.
      saveDraft()
    }
  }, [isInFront, saveDraft])
  useEffect(() => saveDraft, [saveDraft])

  useAppEvent(
    'is-note-typed-in',
    (id: string) => latestDraft.current.ownerId === id && Boolean(latestDraft.current.wasTypedIn),
  )

  return {
    /** Absent until the note has been read. */
    text: draft.ownerId === ownerId && draft.storedText !== undefined ? draft.text : undefined,
    setText: useCallback(
      (text: string) => {
        setDraft((current) => typeInto(current, text))
        setIsWriting(true)
        restSoon()
      },
      [restSoon],
    ),
    saveDraft,
  }
}
