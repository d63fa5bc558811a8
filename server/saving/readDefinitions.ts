import temml from 'temml'

/** New commands, as `temml` keeps them. */
export type Macros = Record<string, unknown>

/** With all the braces in it, as deep as people write them. */
const GROUP = Array.from({ length: 6 }).reduce<string>(
  (inner) => String.raw`\{(?:[^{}\\]|\\.|${inner})*\}`,
  String.raw`\{\}`,
)
const NAME = String.raw`\\(?:[a-zA-Z]+|.)`
const BODY = String.raw`\s*(?<%>${GROUP}|${NAME})`
const DEFINITION = new RegExp(
  [
    String.raw`\\(?:(?:re)?new|provide)command\*?\s*\{?\s*(?<command>${NAME})\s*\}?\s*(?:\[(?<count>\d)\]\s*)?(?:\[(?<preset>[^\]]*)\])?${BODY.replace('%', 'newBody')}`,
    String.raw`\\DeclareMathOperator(?<limits>\*?)\s*\{?\s*(?<operator>${NAME})\s*\}?${BODY.replace('%', 'words')}`,
    String.raw`\\[gex]?def\s*(?<defined>${NAME})(?<pattern>[^{}\\]{0,50})(?<body>${GROUP})`,
    String.raw`\\let\s*(?<copy>${NAME})\s*=?\s*(?<original>${NAME})`,
    // Formulas that use these can't be written, but nobody is to read them.
    String.raw`\\(?:(?:re)?newenvironment|DeclarePairedDelimiter)\*?(?:\s*(?:\[[^\]]*\]|${GROUP}))+`,
  ].join('|'),
  'gs',
)

/**
 * The formula without the definitions in it, and what adds these to the macros of its page. One that can't be read spoils
 * none of the others. A page may define anew what `temml` knows already.
 */
export function takeDefinitions(tex: string): { rest: string; define: (macros: Macros) => void } {
  const definitions = [...tex.matchAll(DEFINITION)].map(({ groups = {} }) => groups)
  return {
    rest: definitions.length > 0 ? tex.replace(DEFINITION, '') : tex,
    define(macros) {
      for (const it of definitions) {
        addDefinition(macros, it)
      }
    },
  }
}

function addDefinition(macros: Macros, it: Record<string, string | undefined>): void {
  if (it['command']) {
    addCommand(macros, it['command'], it['newBody']!, Number(it['count'] ?? 0), it['preset'])
  } else if (it['operator']) {
    addCommand(macros, it['operator'], `{\\operatorname${it['limits']}${it['words']}}`)
  } else if (it['defined']) {
    run(macros, `\\def${it['defined']}${it['pattern']}${it['body']}`)
  } else if (it['copy'] && macros[it['original']!]) {
    macros[it['copy']] = macros[it['original']!]
  } else if (it['copy']) {
    run(macros, `\\let${it['copy']}${it['original']}`)
  }
}

/** @param preset Of the first parameter, which may then be left out. */
function addCommand(macros: Macros, name: string, body: string, count = 0, preset?: string): void {
  const parameters = ['#1', '#2', '#3', '#4', '#5', '#6', '#7', '#8', '#9'].slice(0, count)
  const group = body.startsWith('{') ? body : `{${body}}`
  if (preset === undefined) {
    run(macros, `\\def${name}${parameters.join('')}${group}`)
  } else {
    const whole = `${name}@whole`
    run(macros, `\\def${name}{\\@ifnextchar[{${whole}}{${whole}[${preset}]}}`)
    run(macros, `\\def${whole}[#1]${parameters.slice(1).join('')}${group}`)
  }
}

function run(macros: Macros, definition: string): void {
  try {
    Object.assign(macros, temml.definePreamble(definition, {}))
  } catch {
    // Formulas that use it stay as they are written.
  }
}

const TEXT = String.raw`"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'`
const SETTING = new RegExp(
  String.raw`(?:\s|,|//[^\n]*|/\*.*?\*/)*(?<quote>['"]?)\\*(?<name>[a-z]+)\k<quote>\s*:\s*\[?\s*(?<body>${TEXT})\s*(?:,\s*(?<count>\d)\s*(?:,\s*(?<preset>${TEXT})\s*)?)?\]?`,
  'isy',
)

/** Commands among the settings of a page's script, which is only read, never run. */
export function readSettings(scripts: string, macros: Macros): void {
  for (const { 0: start, index } of scripts.matchAll(/\bmacros['"]?\s*:\s*\{/gi)) {
    SETTING.lastIndex = index + start.length
    for (let it = SETTING.exec(scripts)?.groups; it; it = SETTING.exec(scripts)?.groups) {
      const body = readText(it['body']!)
      const highest = Math.max(0, ...[...body.matchAll(/#(\d)/g)].map(([, digit]) => Number(digit)))
      const preset = it['preset'] && readText(it['preset'])
      addCommand(macros, `\\${it['name']}`, `{${body}}`, Number(it['count'] ?? highest), preset)
    }
  }
}

const readText = (quoted: string): string => quoted.slice(1, -1).replace(/\\(.)/gs, '$1')
