import { globalState } from '#/store/state/globalState'

/** The reading assistant is shown only to those who have switched it on. */
export const useIsWhisperkindEnabled = (): boolean =>
  globalState(({ persistent }) => persistent.settings.isWhisperkindEnabled === true)
