/*
 * Plans long texts for `getSpeechPlan`, off the thread that asks.
 */
import { answerCalls } from '../threads/answerCalls'
import { planSpeech } from './planSpeech'

answerCalls(planSpeech)
