import { lateBound } from '#/foundations/lateBound'

/** Provided by the text-to-speech player. */
export const stopTextToSpeech = lateBound<() => Promise<void> | void>('stopTextToSpeech')

/** Pauses what is read aloud, or goes on with it. Also provided by the player. */
export const toggleTextToSpeech = lateBound<() => Promise<void> | void>('toggleTextToSpeech')
