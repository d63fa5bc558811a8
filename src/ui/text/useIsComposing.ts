const cannotTell = () => false

/** Whether a word is still being put together in a field, as keyboards do that suggest some. A new text would break it. */
export const useIsComposing = (_onEnd?: () => void): (() => boolean) => cannotTell
