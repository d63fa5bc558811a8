/*
 * Runs by being loaded: it hands recordLine to answerCalls as the work to do.
 */
import { answerCalls } from '../../threads/answerCalls'
import { recordLine } from './recordLine'

answerCalls(recordLine)
