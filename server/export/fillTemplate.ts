import { Environment, Interpreter, parse, tokenize } from '@huggingface/jinja'

/** A name such as "selection.sentence" gives a member to a value that is a text itself. */
export type TemplateValues = Record<string, unknown>

/** Gets the value before the "|", the arguments, and last the named ones as a record. */
export type TemplateFilter = (value: unknown, ...rest: never[]) => unknown

export interface Filling {
  template: string
  values: TemplateValues
  /** What `response()` gives, in turn. The text before each is no part of the result. */
  responses: string[]
}

/** `question` is the text before a `response()` that has no answer yet. */
export type Filled = { text: string } | { question: string } | { mistake: string }

type Program = ReturnType<typeof parse>
type Statement = Program['body'][number]
type Value = ReturnType<Interpreter['evaluate']>
// biome-ignore lint/suspicious/noExplicitAny: the library exports no types of its nodes
type Node = Statement & Record<string, any>

const MOST_STEPS = 2_000_000
const LONGEST_VALUE = 20_000_000
const LONGEST_RANGE = 10_000
/** What a filter costs beside the steps of the template itself: one step for so many characters. */
const CHARACTERS_A_STEP = 50

/** Templates come from people, so they are interpreted, not compiled: they see the values and nothing else. */
export function fillTemplate(filling: Filling, filters: Record<string, TemplateFilter>): Filled {
  try {
    return interpret(filling, filters)
  } catch (error) {
    const { message } = error as Error
    return {
      mistake: error instanceof TooMuch ? message : `The template has a mistake: ${message}`,
    }
  }
}

function interpret(
  { template, values, responses }: Filling,
  filters: Record<string, TemplateFilter>,
): Filled {
  const program = compile(template, values, filters)
  const interpreter = new BoundedInterpreter(new Environment())
  const { global: scope } = interpreter
  let text = ''
  let answered = 0
  const functions = {
    range,
    response() {
      if (answered === responses.length) {
        throw new ResponseWanted()
      }
      text = ''
      return responses[answered++]
    },
    ...Object.fromEntries(
      Object.entries(filters).map(([name, filter]) => [
        `|${name}`,
        (...args: unknown[]) => {
          const [value, ...rest] = args.map(toPlain)
          interpreter.spend(String(value).length / CHARACTERS_A_STEP)
          return filter(value, ...(rest as never[]))
        },
      ]),
    ),
  }
  for (const [name, value] of Object.entries({ ...CONSTANTS, ...functions, ...values })) {
    scope.set(name, value)
  }

  // Statement by statement, so that the text before a response is known.
  const statements = [...program.body] as Node[]
  try {
    for (let statement = statements.shift(); statement; statement = statements.shift()) {
      if (statement.type === 'If') {
        const holds = interpreter.evaluate(statement['test'], scope).__bool__().value
        statements.unshift(...statement[holds ? 'body' : 'alternate'])
      } else {
        const { value } = interpreter.run({ ...program, body: [statement] })
        text += value
        checkLength(text)
      }
    }
  } catch (error) {
    if (error instanceof ResponseWanted) {
      return { question: text }
    }
    throw error
  }
  return { text }
}

class ResponseWanted extends Error {}
class TooMuch extends Error {}

function checkLength(value: unknown): void {
  if (typeof value === 'string' && value.length > LONGEST_VALUE) {
    throw new TooMuch('The template makes too long a text.')
  }
}

const CONSTANTS = { true: true, false: false, none: null, True: true, False: false, None: null }

class BoundedInterpreter extends Interpreter {
  private steps = 0

  spend(steps: number): void {
    this.steps += steps
    if (this.steps > MOST_STEPS) {
      throw new TooMuch('The template takes too many steps.')
    }
  }

  override evaluate(statement: Statement | undefined, scope: Environment): Value {
    const result = super.evaluate(statement, scope)
    const { value } = result
    checkLength(value)
    // A loop over plain text evaluates nothing but its list.
    this.spend(Array.isArray(value) ? value.length + 1 : 1)
    if (Array.isArray(value)) {
      result.toString = () => value.join(', ')
    }
    return result
  }
}

/** The library knows neither filters of ours nor members of texts, so both become names. */
function compile(template: string, values: TemplateValues, filters: object): Program {
  const name = (value: string) => ({ type: 'Identifier', value })
  const call = (callee: string, args: unknown[]) => ({
    type: 'CallExpression',
    callee: name(callee),
    args,
  })
  const rewrite = (node: Node): void => {
    for (const child of Object.values(node).flatMap(childrenOf)) {
      rewrite(child)
    }
    if (node.type === 'FilterExpression') {
      const { callee = node['filter'], args = [] } = node['filter']
      if (Object.hasOwn(filters, callee.value)) {
        Object.assign(node, call(`|${callee.value}`, [node['operand'], ...args]))
      }
    } else if (node.type === 'MemberExpression' && node['object'].type === 'Identifier') {
      const path = `${node['object'].value}.${node['property'].value}`
      if (Object.hasOwn(values, path)) {
        Object.assign(node, name(path))
      }
    } else if (node.type === 'For' && node['iterable'].type !== 'SelectExpression') {
      // What isn't there is an empty list.
      const filter = call('default', [{ type: 'ArrayLiteral', value: [] }])
      node['iterable'] = { type: 'FilterExpression', operand: node['iterable'], filter }
    }
  }
  // The library takes one line feed off the end.
  const program = parse(tokenize(`${template}\n`))
  rewrite(program as Node)
  return program
}

function childrenOf(member: unknown): Node[] {
  if (member instanceof Map || Array.isArray(member)) {
    return [...member.values()].flatMap(childrenOf)
  }
  return typeof member === 'object' && member !== null ? [member as Node] : []
}

function toPlain(value: unknown): unknown {
  const unwrap = (inner: Value) => toPlain(inner.value)
  if (value instanceof Map) {
    return Object.fromEntries([...value].map(([key, inner]) => [key, unwrap(inner)]))
  }
  return Array.isArray(value) ? value.map(unwrap) : value
}

function range(first: number, second?: number, step = 1): number[] {
  const [start, end] = second === undefined ? [0, first] : [first, second]
  const length = Math.max(0, Math.ceil((end - start) / step))
  if (!(length <= LONGEST_RANGE)) {
    throw new TooMuch(`A range holds ${LONGEST_RANGE} numbers at most.`)
  }
  return Array.from({ length }, (_, index) => start + index * step)
}
