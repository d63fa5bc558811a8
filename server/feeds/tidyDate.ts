import { uniq } from 'lodash-es'

const LANGUAGES =
  'bg ca cs da de el en es et fi fr hr hu it lt lv nb nl pl pt ro ru sk sl sv tr uk'.split(' ')

/** By their names in full, in short and by three letters. */
const months = new Map<string, string[]>()
for (const number of Array(12).keys()) {
  const day = new Date(2026, number, 15)
  const month = day.toLocaleString('en', { month: 'short' })
  for (const name of LANGUAGES.flatMap((language) => listNames(day, language))) {
    months.set(name, uniq([...(months.get(name) ?? []), month]))
  }
}

/** As they stand beside a day, where some languages have another form. */
function listNames(day: Date, language: string): string[] {
  const [full = '', short = ''] = (['long', 'short'] as const).map((month) =>
    new Intl.DateTimeFormat(language, { day: 'numeric', month })
      .formatToParts(day)
      .find(({ type }) => type === 'month')!
      .value.toLowerCase()
      .replace('.', ''),
  )
  return [full, short, full.slice(0, 3)]
}

/** A name that is another month elsewhere stays. */
function toEnglish(name: string): string | undefined {
  const [month, other] = months.get(name.toLowerCase()) ?? []
  return other ? undefined : month
}

/** As JavaScript reads it: the month in English, no weekday, and the year before the time. */
export const tidyDate = (date: string): string =>
  date
    .replace(/^\D*,/, '')
    .replace(/\sde\s/g, ' ')
    .replace(/(\p{L}{3,})(?:\.(?=\s))?/gu, (whole, name: string) => toEnglish(name) ?? whole)
    .replace(/(\d\d:\d\d:\d\d)(\s[A-Z]{3,5})?\s(\d{4})$/, '$3 $1$2')
    .replace(/(\d{4}) - (?=\d)/, '$1 ')
    .replace(/(\d)(?=[AP]M$)/i, '$1 ')
