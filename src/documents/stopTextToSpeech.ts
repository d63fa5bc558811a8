import { lateBound } from '#/foundations/lateBound'

/** Provided by the text-to-speech player. */
export const stopTextToSpeech = lateBound<() => Promise<void> | void>('stopTextToSpeech')
