/*
 * Answers calls by reading the bytes of a PDF, with refusals caught.
 */
import { catchRefusal } from '../saving/UnreadableFileError'
import { answerCalls } from '../threads/answerCalls'
import { readPdf } from './readPdf'

export const readOrRefuse = (bytes: Uint8Array) => catchRefusal(() => readPdf(bytes))

answerCalls(readOrRefuse)
