/*
 * Answers the calls made to this thread by running parseFeedText.
 */
import { answerCalls } from '../threads/answerCalls'
import { parseFeedText } from './parseFeedText'

answerCalls(parseFeedText)
