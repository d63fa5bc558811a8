import { omit } from 'lodash-es'
import temml from 'temml'

export type Macros = Record<string, unknown>

/** What else scripts in browsers know. */
export const MACROS: Macros = {
  '\\mbox': '\\text',
  '\\require': '\\@firstoftwo{}{#1}',
  '\\strut': '',
}
const DEFINITION = /\\(?:re)?newcommand|\\def(?![a-z])|\\DeclareMathOperator/i
/** Nothing but a browser's script numbers them. */
const NUMBERED = /(\\(?:begin|end)\{)(?:eqnarray|(equation|align|alignat|gather|multline))\*?\}/g

/** The formula as apps show it; nothing when its source can't be read. What it defines is added to the page's `macros`. */
export function writeTex(source: string, isBlock: boolean, macros: Macros): string | undefined {
  const tex = source
    .replace(/\u2028/g, '\n')
    .replace(NUMBERED, (_, start: string, name = 'align') => `${start}${name}*}`)
  try {
    const defined = DEFINITION.test(tex) ? temml.definePreamble(tex, {}) : {}
    const formula = temml.renderToString(tex, {
      displayMode: isBlock || /\\begin\{|\\tag/.test(tex),
      // None may be defined a second time.
      macros: omit(macros, Object.keys(defined)),
      throwOnError: true,
    })
    Object.assign(macros, defined)
    return formula.includes('<a ') ? undefined : tidy(formula)
  } catch {
    return undefined
  }
}

/** Apps know no styles of formulas, and no widths. */
const tidy = (formula: string): string =>
  formula
    .replace(/ (class|style)="[^"]*"/g, '')
    .replace(/<mspace(?: width="([-.\d]+)em")?[^>]*><\/mspace>/g, (_, width = '0') =>
      Number(width) > 0 ? `<mtext>${Number(width) > 0.2 ? '\u00a0' : '\u2009'}</mtext>` : '',
    )
    .replace(
      /<menclose notation="top">((?:(?!<menclose).)*?)<\/menclose>/g,
      '<mover>$1<mo>‾</mo></mover>',
    )
