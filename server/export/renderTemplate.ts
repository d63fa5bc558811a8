/** Says what is wrong with a template; the person who wrote it may read it. */
export class TemplateError extends Error {}

type Values = Record<string, unknown>

type Node =
  | { kind: 'text'; text: string }
  | { kind: 'value'; path: string }
  | { kind: 'if'; branches: { condition?: string; nodes: Node[] }[] }
  | { kind: 'for'; name: string; path: string; nodes: Node[] }

const TAG = /\{([%{#])(-?)([\s\S]*?)(-?)[%}#]\}/g

/**
 * Fills in an export template: `{{ value }}`, `{% if %}`, `{% elif %}`, `{% else %}`, `{% for %}`
 * and comments, where a "-" inside the brackets removes the white space on its side. Templates come
 * from people, so they can only look values up, never run anything.
 */
export function renderTemplate(template: string, values: Values): string {
  const parts = split(template)
  const nodes = parse(parts, [])
  return nodes.map((node) => render(node, values)).join('')
}

type Part = { text: string } | { tag: string; isStatement: boolean }

function split(template: string): Part[] {
  const parts: Part[] = []
  let end = 0
  let isTrimmed = false
  const addText = (text: string, trimsEnd: boolean) => {
    const start = isTrimmed ? text.trimStart() : text
    parts.push({ text: trimsEnd ? start.trimEnd() : start })
  }
  for (const match of template.matchAll(TAG)) {
    const [whole, kind, trimsBefore, body = '', trimsAfter] = match
    addText(template.slice(end, match.index), Boolean(trimsBefore))
    if (kind !== '#') {
      parts.push({ tag: body.trim(), isStatement: kind === '%' })
    }
    end = match.index + whole.length
    isTrimmed = Boolean(trimsAfter)
  }
  addText(template.slice(end), false)
  return parts
}

/** Takes parts until one of `ends`, which stays. */
function parse(parts: Part[], ends: string[]): Node[] {
  const nodes: Node[] = []
  for (;;) {
    const part = parts[0]
    if (!part) {
      if (ends.length > 0) {
        throw new TemplateError(`"${ends.at(-1)}" is missing.`)
      }
      return nodes
    }
    if ('text' in part) {
      nodes.push({ kind: 'text', text: part.text })
      parts.shift()
    } else if (!part.isStatement) {
      nodes.push({ kind: 'value', path: checkPath(part.tag) })
      parts.shift()
    } else {
      const word = part.tag.split(/\s/)[0]!
      if (ends.includes(word)) {
        return nodes
      }
      parts.shift()
      nodes.push(parseStatement(word, part.tag, parts))
    }
  }
}

function parseStatement(word: string, tag: string, parts: Part[]): Node {
  if (word === 'for') {
    const [, name, path] = tag.match(/^for\s+(\w+)\s+in\s+(\S+)$/) ?? []
    if (!name || !path) {
      throw new TemplateError(`"${tag}" should read "for name in list".`)
    }
    const nodes = parse(parts, ['endfor'])
    parts.shift()
    return { kind: 'for', name, path: checkPath(path), nodes }
  }
  if (word === 'if') {
    const branches: { condition?: string; nodes: Node[] }[] = []
    let condition: string | undefined = tag.slice(2).trim()
    for (;;) {
      checkPath(condition?.replace(/^not\s+/, '') ?? 'else')
      branches.push({ condition, nodes: parse(parts, ['elif', 'else', 'endif']) })
      const { tag: next } = parts.shift() as { tag: string }
      if (next === 'endif') {
        return { kind: 'if', branches }
      }
      condition = next === 'else' ? undefined : next.slice(4).trim()
    }
  }
  throw new TemplateError(`"${tag}" is not known here.`)
}

function checkPath(path: string): string {
  if (!/^\w+(\.\w+)*$/.test(path)) {
    throw new TemplateError(`"${path}" is no value.`)
  }
  return path
}

function render(node: Node, values: Values): string {
  if (node.kind === 'text') {
    return node.text
  }
  if (node.kind === 'value') {
    const value = lookUp(node.path, values)
    return Array.isArray(value) ? value.join(', ') : String(value ?? '')
  }
  if (node.kind === 'for') {
    const list = lookUp(node.path, values)
    return (Array.isArray(list) ? list : [])
      .flatMap((item) => node.nodes.map((inner) => render(inner, { ...values, [node.name]: item })))
      .join('')
  }
  const branch = node.branches.find(
    ({ condition }) => condition === undefined || holds(condition, values),
  )
  return (branch?.nodes ?? []).map((inner) => render(inner, values)).join('')
}

function holds(condition: string, values: Values): boolean {
  if (condition.startsWith('not ')) {
    return !holds(condition.slice(4).trim(), values)
  }
  const value = lookUp(condition, values)
  return Array.isArray(value) ? value.length > 0 : Boolean(value)
}

function lookUp(path: string, values: Values): unknown {
  let value: unknown = values
  for (const name of path.split('.')) {
    value =
      typeof value === 'object' && value !== null && Object.hasOwn(value, name)
        ? (value as Values)[name]
        : undefined
  }
  return value
}
