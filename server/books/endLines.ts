import { compile } from 'css-select'
import { DomUtils } from 'htmlparser2'
import { parseSheet } from '../content/parseSheet'
import { BREAKS } from '../listening/spokenParagraphs'
import { parseXhtml, type Tag, textOf } from './markup'
import type { Epub } from './openEpub'
import type { Chapter } from './tidyChapter'

type Look = Record<string, string>

interface PlacingRule {
  /** The class that the selector ends with, or else the element. */
  name: string
  matches: (tag: Tag) => boolean
  look: Look
}

const LAST_NAME = /([\w-]*)(?:\.([\w-]+))?[^\s>+~]*$/
const IN_LINE = new Set('a b cite em font i q small span strong'.split(' '))
const ON_OWN_LINE = /^(block|list-item|table|flex|grid)$/
/** Large first letters and fractions stand in the middle of a line, whatever is in them. */
const BOXED = /left|right|absolute|inline-/

/** By the path of each sheet: where its rules place what they are for. */
export function findPlacing({ archive, files }: Epub): Map<string, PlacingRule[]> {
  const sheets = files.filter(({ type }) => type === 'STYLE')
  return new Map(sheets.map(({ filename }) => [filename, readPlacing(archive.textOf(filename))]))
}

function readPlacing(css: string): PlacingRule[] {
  return parseSheet(css).nodes.flatMap((rule) => {
    const look: Look = {}
    if (rule.type === 'rule') {
      rule.walkDecls(/^(display|float|position)$/, ({ prop, value }) => {
        look[prop] = value
      })
    }
    return rule.type === 'rule' && Object.keys(look).length > 0
      ? rule.selectors.flatMap((selector) => readSelector(selector, look))
      : []
  })
}

function readSelector(selector: string, look: Look): PlacingRule[] {
  const [, element = '', word] = LAST_NAME.exec(selector) ?? []
  try {
    return [{ name: word ?? element, matches: compile<Tag, Tag>(selector), look }]
  } catch {
    // Such as what stands before an element, which is no part of the text.
    return []
  }
}

/**
 * In many books only a sheet ends the lines of a verse or a title. Highlights, search, the voice and the reader's own
 * look know nothing of it, and would join the last word of a line with the first of the next.
 */
export function endLines(
  { body, sheets, ownStyles }: Chapter,
  placingBySheet: Map<string, PlacingRule[]>,
): void {
  const rules = [
    ...sheets.flatMap((path) => placingBySheet.get(path) ?? []),
    ...readPlacing(ownStyles),
  ]
  const readLook = (tag: Tag): Look => {
    if (!IN_LINE.has(tag.name) || !textOf(tag).trim()) {
      return {}
    }
    const names = [tag.name, ...(tag.attribs['class'] ?? '').split(/\s+/)]
    const looks = rules.filter(({ name, matches }) => names.includes(name) && matches(tag))
    const own = tag.attribs['style'] ? readPlacing(`a{${tag.attribs['style']}}`) : []
    return Object.assign({}, ...[...looks, ...own].map(({ look }) => look))
  }
  let hasWords = false
  /** What ended the line before, whose break is only written once there are further words. */
  let ended: Tag | undefined
  const startLine = () => {
    hasWords = false
    ended = undefined
  }
  const breakLine = () => {
    if (ended) {
      // Within it, a break adds no empty line to the book's own look.
      DomUtils.appendChild(ended, makeBreak())
      startLine()
    }
  }
  const visit = (parent: Tag, isBoxed: boolean) => {
    for (const node of [...parent.children]) {
      if (DomUtils.isText(node) && node.data.trim()) {
        breakLine()
        hasWords = true
      } else if (DomUtils.isTag(node) && BREAKS.has(node.name)) {
        startLine()
        if (node.name !== 'pre' || !textOf(node).trim().includes('\n')) {
          visit(node, false)
        }
        startLine()
      } else if (DomUtils.isTag(node)) {
        const look = isBoxed ? {} : readLook(node)
        const isInBox = isBoxed || BOXED.test(Object.values(look).join())
        const isLine = !isInBox && ON_OWN_LINE.test(look['display'] ?? '')
        if (isLine) {
          breakLine()
          if (hasWords) {
            DomUtils.prepend(node, makeBreak())
            startLine()
          }
        }
        visit(node, isInBox)
        if (isLine && hasWords) {
          ended = node
        }
      }
    }
  }
  visit(body, false)
}

const makeBreak = () => parseXhtml('<br>').children[0]!
