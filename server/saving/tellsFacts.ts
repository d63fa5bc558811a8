export const PRICE = /\p{Sc}\s?\d|\d\s?(\p{Sc}|(kr|Kč|zł|CHF|EUR|[Ee]uros?)(?!\p{Ll}))/u

/** As in "9 a.m. to noon", "8 - 12 Uhr", "de 9h à 17h" and "10時～18時". */
const HOURS = (() => {
  const sign = String.raw`(\s?[AaPp]\.?[Mm]\b\.?|\s?Uhr|\s?h(\d\d)?(?!\p{L})|時)`
  const to = String.raw`\s?([–—～~-]|to|until|till|bis|à|as|às|al?|tot|do)\s?(las )?`
  const end = String.raw`(\d|noon|midnight)`
  return new RegExp(
    String.raw`\d([:.]\d\d${sign}?|${sign})${to}${end}|(?<!\d)\d\d?${to}\d+([:.]\d\d)?${sign}`,
    'u',
  )
})()

/** Beside an event's text stand its day and place, each below its name or behind it. */
const LABELS = [
  /^(data|date|datum|fecha|cuándo|quand|quando|termin|wann|wanneer|when)(?!\p{L}).{0,10}$/iu,
  /^(dónde|dove|lieu|local|location|lugar|luogo|ort|où|place|venue|veranstaltungsort|waar|where|wo)\s*:?$/i,
]

/** From when to when, or when and where. The next box may begin right after it. */
export const tellsTimes = (part: Element): boolean =>
  HOURS.test(part.textContent!) || LABELS.every((it) => isNamed(part, it))

/** Or a price. */
export const tellsFacts = (part: Element): boolean =>
  PRICE.test(part.textContent!) || tellsTimes(part)

const isNamed = (part: Element, label: RegExp): boolean =>
  [...part.querySelectorAll('*')].some(
    (it) => it.textContent!.length < 20 && label.test(it.textContent!.trim()),
  )
