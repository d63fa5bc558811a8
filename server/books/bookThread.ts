/*
 * Runs on a thread of its own, where it prepares books for importEpub and catches refusals.
 */
import { catchRefusal } from '../saving/UnreadableFileError'
import { answerCalls } from '../threads/answerCalls'
import { type BookToPrepare, prepareBook } from './prepareBook'

export const prepareOrRefuse = (book: BookToPrepare) => catchRefusal(() => prepareBook(book))

answerCalls(prepareOrRefuse)
