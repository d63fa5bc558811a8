import temml from 'temml'
import type { Macros } from './readDefinitions'

/** What else scripts in browsers know. */
export const MACROS: Macros = {
  '\\mbox': '\\text',
  '\\require': '\\@firstoftwo{}{#1}',
  '\\strut': '',
}
const COMMENT = /(?<!\\)%.*/g
/** Nothing but a browser's styles would number them. */
const NUMBERED = /(\\(?:begin|end)\{)(?:eqnarray|(equation|align|alignat|gather|multline))\*?\}/g

/** The formula as apps show it; nothing when its source can't be read. */
export function writeTex(source: string, isBlock: boolean, macros: Macros): string | undefined {
  const tex = source.replace(NUMBERED, (_, start: string, name = 'align') => `${start}${name}*}`)
  if (tex.replace(COMMENT, '').trim() === '') {
    return ''
  }
  try {
    const formula = temml.renderToString(tex, {
      displayMode: isBlock || /\\begin\{|\\tag/.test(tex),
      macros: { ...macros },
      throwOnError: true,
    })
    return formula.includes('<a ') ? undefined : tidy(formula)
  } catch {
    return undefined
  }
}

/** Apps know no styles of formulas, and no widths. */
const tidy = (formula: string): string =>
  formula
    .replace(/<mtext class="tml-tag">/g, '$&\u00a0')
    .replace(/ (class|style)="[^"]*"/g, '')
    .replace(/<mspace(?: width="([-.\d]+)em")?[^>]*><\/mspace>/g, (_, width = '0') =>
      Number(width) > 0 ? `<mtext>${Number(width) > 0.2 ? '\u00a0' : '\u2009'}</mtext>` : '',
    )
    .replace(
      /<menclose notation="top">((?:(?!<menclose).)*?)<\/menclose>/g,
      '<mover>$1<mo>‾</mo></mover>',
    )
