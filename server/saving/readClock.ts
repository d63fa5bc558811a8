/** As in "8:15 pm", "20h15", "20.15 Uhr" and "8 pm", but not in "8.3.2026". */
export const CLOCK = [
  '(?<!\\p{Nd}\\.?)(\\p{Nd}{1,2})(?:',
  '\\s?[:.h時时시]\\s?(\\p{Nd}{2})(?::\\p{Nd}{2})?(?!\\.?\\p{Nd})',
  '|(?=\\s?(?:[ap]\\.?\\s?m|h|uhr)(?!\\p{L})))',
].join('')
const FIRST_CLOCK = new RegExp(CLOCK, 'iu')
const MORNING = '(?<!\\p{L})a\\.?\\s?m(?!\\p{L})|午前|上午|오전|π\\.?μ'
const AFTERNOON = '(?<!\\p{L})p\\.?\\s?m(?!\\p{L})|午後|下午|晚上|오후|μ\\.?μ'
/** In "9–11 am" and "11 am – 2 pm", the first one holds. */
const HALF_OF_DAY = new RegExp(`(${MORNING})|(${AFTERNOON})`, 'iu')

/** The first time of day that a text names, in minutes since midnight. */
export function readClock(text: string): number | undefined {
  const [, hour, minutes = 0] = FIRST_CLOCK.exec(text) ?? []
  const [, morning, afternoon] = HALF_OF_DAY.exec(text) ?? []
  const isOfTwelve = (morning || afternoon) && Number(hour) <= 12
  const hours = isOfTwelve ? (Number(hour) % 12) + (afternoon ? 12 : 0) : Number(hour)
  return hour ? hours * 60 + Number(minutes) : undefined
}
