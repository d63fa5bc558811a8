/*
 * Turns the catalogue's pairs of member and id into one table.
 */
import { allVoices, makeTable } from '#/listening/voices/catalogue'

export const TextToSpeechVoice = makeTable(allVoices.map(([member, id]) => [member, id]))
