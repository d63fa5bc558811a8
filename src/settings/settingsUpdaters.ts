import type { DefaultPage } from '#/foundations/screenEnums'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/** Writers of settings that all devices of the account share. */

export async function updateDefaultPageSetting(
  defaultPage: DefaultPage,
  { showToast, ...options }: StateUpdateOptionsWithoutEventName & { showToast: boolean },
): Promise<void> {
  const { userEvent } = await updateState(
    ({ persistent }) => {
      persistent.settings.defaultPage = defaultPage
    },
    { ...options, eventName: 'default-page-setting-updated' },
  )
  if (showToast) {
    createToast({
      category: 'success',
      content: 'Default page updated',
      undoableUserEventId: userEvent?.id,
    })
  }
}

export async function updateExportClipboardTemplate(template: string): Promise<void> {
  await updateState(
    ({ persistent }) => {
      persistent.settings.exportClipboardTemplate = template
    },
    {
      eventName: 'export-clipboard-template-updated',
      userInteraction: 'click',
      shouldCreateUserEvent: true,
      isUndoable: false,
    },
  )
}

const SHOWN_OF_KEY = 4

/** Stores only enough of the key for its owner to recognise it. */
export async function saveRedactedOpenAIApiKey(key: string): Promise<void> {
  if (key) {
    const shown = key.length > SHOWN_OF_KEY ? key.slice(-SHOWN_OF_KEY) : ''
    await setKeyMask(shown.padStart(key.length, '•'))
  }
}

export const removeRedactedOpenAIApiKey = (): Promise<void> => setKeyMask(undefined)

async function setKeyMask(mask: string | undefined): Promise<void> {
  await updateState(
    ({ persistent: { settings } }) => {
      settings.openai ??= {}
      if (mask) {
        settings.openai.apiKey = mask
      } else {
        delete settings.openai.apiKey
      }
    },
    { eventName: 'update-openai-api-key-settings', userInteraction: 'unknown' },
  )
}
