import postcss, { CssSyntaxError, type Declaration, type Root } from 'postcss'

/** A slip costs the rule that it stands in. */
export function parseSheet(css: string): Root {
  return tryToParse(css) ?? tryToParse(keepSoundRules(css)) ?? postcss.root()
}

/** What a declaration is for; nothing where it only counts on paper, or on some other device. */
export const listSelectors = ({ parent }: Declaration): string[] =>
  parent?.type === 'rule' && parent.parent?.type === 'root' ? parent.selectors : []

function tryToParse(css: string): Root | undefined {
  try {
    // A sheet could name any file of this machine as its source map.
    return postcss.parse(css, { map: { prev: false } })
  } catch (error) {
    if (error instanceof CssSyntaxError) {
      return undefined
    }
    throw error
  }
}

const HOLDS_RULES = /^\s*@(media|supports|layer|container|[\w-]*keyframes)\b/i

function keepSoundRules(css: string): string {
  const ifSound = (rule: string) => (tryToParse(rule) ? rule : '')
  let sound = ''
  let openGroups = 0
  let selector: string | undefined
  const bare = css.replace(/\/\*.*?(\*\/|$)|<!--|-->/gs, '')
  for (const [, text = '', brace] of bare.matchAll(/([^{}]*)([{}]|$)/g)) {
    const end = brace === '{' ? text.lastIndexOf(';') + 1 : text.length
    const [statements, next] = [text.slice(0, end), text.slice(end)]
    if (selector !== undefined) {
      // Also where its closing brace was forgotten.
      sound += ifSound(`${selector}{${statements}}`)
      selector = undefined
    } else {
      sound += (statements.match(/@[^;]*;/g) ?? []).map(ifSound).join('')
      if (brace === '}' && openGroups > 0) {
        sound += '}'
        openGroups -= 1
      }
    }
    if (brace === '{' && HOLDS_RULES.test(next)) {
      sound += ifSound(`${next}{}`).slice(0, -1) || '@media not all{'
      openGroups += 1
    } else if (brace === '{') {
      selector = next
    }
  }
  return sound + '}'.repeat(openGroups)
}
