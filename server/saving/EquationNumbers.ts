const TABLE =
  /\\begin\{(?<name>eqnarray|equation|align|alignat|gather|multline)(?<star>\*?)\}(?<body>.*?)\\end\{\k<name>\k<star>\}/gs
const TAG = /\\tag(\*?)\s*\{((?:[^{}]|\{[^{}]*\})*)\}/
const LABEL = /\\label\s*\{([^{}]*)\}/
/** And what may hold ends of rows of its own. */
const END_OF_ROW = /\\[{}]|\\begin\{(\w+\*?)\}.*?\\end\{\1\}|\{(?:[^{}]|\{[^{}]*\})*\}|(\\\\)/gs
/** To the number of another formula. */
export const REFERENCE = /\\(?:eq)?ref\{[^{}]+\}/

const SEPARATOR = '\u2029'

/** Which formulas the script of a page numbers: those in tables for it, or all that stand alone. */
export type Numbered = 'ams' | 'all' | undefined

/** The numbers of a page's formulas, as only its script would write them. */
export class EquationNumbers {
  private last = 0
  private readonly places = new Map<string, { id: string; number: string }>()

  constructor(private readonly numbered: Numbered) {}

  /** Gives the source of the page's next formula with its numbers. */
  add(tex: string, isBlock: boolean): string {
    let hasTable = false
    const withNumbers = tex.replace(TABLE, (...match) => {
      const { name, star, body } = match.at(-1) as { name: string; star: string; body: string }
      hasTable = true
      const isCounted = star === '' && this.numbered !== undefined
      const rows = /equation|multline/.test(name) ? [body] : splitRows(body)
      const inside = rows.map((row) => this.addToRow(row, isCounted)).join('\\\\')
      return `\\begin{${name}${star}}${inside}\\end{${name}${star}}`
    })
    return hasTable || !isBlock ? withNumbers : this.addToRow(tex, this.numbered === 'all')
  }

  private addToRow(row: string, isCounted: boolean): string {
    const [tag, star, words] = TAG.exec(row) ?? []
    const isNext = isCounted && !tag && row.trim() !== '' && !/\\(nonumber|notag)\b/.test(row)
    this.last += Number(isNext)
    const number = isNext ? `(${this.last})` : tag && (star ? words : `(${words})`)
    const label = LABEL.exec(row)?.[1]
    const id = `equation-${this.places.size + 1}`
    if (label && number) {
      this.places.set(label, { id, number })
    }
    const labelled = row.replace(LABEL, number ? `\\label{${id}}` : '')
    return isNext ? `${labelled}\\tag{${this.last}}` : labelled
  }

  /** The formula that "\eqref{label}" leads to; "\ref" shows its number without parentheses. */
  find(reference: string): { id: string; number: string } | undefined {
    const place = this.places.get(/\{(.*)\}/.exec(reference)![1]!)
    const isBare = reference.startsWith('\\ref')
    return place && isBare ? { ...place, number: place.number.replace(/^\((.*)\)$/, '$1') } : place
  }

  writeReferences(tex: string): string {
    return tex.replace(new RegExp(REFERENCE, 'g'), (reference) => {
      const place = this.find(reference)
      return place ? `\\text{${place.number}}` : reference
    })
  }
}

const splitRows = (body: string): string[] =>
  body.replace(END_OF_ROW, (whole, _, end) => (end ? SEPARATOR : whole)).split(SEPARATOR)
