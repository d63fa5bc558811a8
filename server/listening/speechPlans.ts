import { createHash } from 'node:crypto'
import { setImmediate } from 'node:timers/promises'
import { Thread } from '../threads/Thread'
import { planSpeech, type SpeechPlan } from './planSpeech'
import { RecentResults } from './RecentResults'

/** Less HTML than this is planned in a few milliseconds, sooner than a thread starts. */
const SHORT_TEXT = 30_000
const KEPT_TABLE_SIGNS = 50_000_000

const thread = new Thread<typeof planSpeech>('server/listening/planningThread.ts')
const plans = new RecentResults<SpeechPlan>(KEPT_TABLE_SIGNS, ({ wordTable }) => wordTable.length)

/** Made once and kept, without holding up other answers. */
export function getSpeechPlan(html: string): Promise<SpeechPlan> {
  return plans.get(createHash('sha1').update(html).digest('hex'), async () => {
    await setImmediate()
    return html.length < SHORT_TEXT ? planSpeech(html) : await thread.call(html)
  })
}
