import TurndownService from 'turndown'
import { getItemNumbers, parseInertHtml } from '#/content-frame/dom'
import { STRUCK_TAGS } from '#/foundations/text/leaveOutStruck'
import { writeMathInLine } from '#/foundations/text/mathInLine'
import { writeItemNumber } from '#/foundations/text/writeItemNumber'

const HAS_SCHEME = /^[a-z][a-z\d+.-]*:/i

/** Addresses that can't be resolved stay as the document has them. */
function makeAbsolute(address: string, documentUrl: string): string {
  if (!address || HAS_SCHEME.test(address) || !URL.canParse(address, documentUrl)) {
    return address
  }
  return new URL(address, documentUrl).href
}

const joinLines = (text: string | null) => (text ?? '').replace(/(\n+\s*)+/g, '\n')

/** What is struck out goes, unless there is nothing else. */
function removeStruck(text: DocumentFragment): DocumentFragment {
  const standing = text.cloneNode(true) as DocumentFragment
  for (const words of standing.querySelectorAll(STRUCK_TAGS.join())) {
    if (!words.closest('pre')) {
      words.replaceWith(/^\s|\s$/.test(words.textContent) ? ' ' : '')
    }
  }
  return standing.textContent?.trim() || standing.querySelector('img') ? standing : text
}

/** Of a block of code, the converter reads only the first element. */
function joinCode(text: DocumentFragment): DocumentFragment {
  for (const block of text.querySelectorAll('pre:has(code)')) {
    for (const line of block.querySelectorAll('br')) {
      line.replaceWith('\n')
    }
    const code = document.createElement('code')
    code.textContent = block.textContent
    block.replaceChildren(code)
  }
  return text
}

const isLast = ({ nextSibling: rest }: Node): boolean =>
  !rest || (rest.nodeName === '#text' && !rest.textContent?.trim() && isLast(rest))

/** Markdown has no words that are bold, or a link, up to the next line. */
function endWordsBeforeLine(text: DocumentFragment): DocumentFragment {
  for (const line of [...text.querySelectorAll('br')].reverse()) {
    while (line.parentElement?.matches('a, b, em, i, strong') && isLast(line)) {
      line.parentElement.after(line)
    }
  }
  return text
}

const SAME_WORDS = ['b, strong', 'i, em']

/** Side by side, the marks of two bold parts of a word would be read as text. */
function joinWords(text: DocumentFragment): DocumentFragment {
  text.normalize()
  for (const words of text.querySelectorAll(SAME_WORDS.join())) {
    const names = SAME_WORDS.find((it) => words.matches(it))!
    for (let next = words.nextSibling; next instanceof Element && next.matches(names); ) {
      words.append(...next.childNodes)
      next.remove()
      next = words.nextSibling
    }
  }
  return text
}

/** They say nothing in Markdown, and part what belongs together. */
function unwrapSpans(text: DocumentFragment): DocumentFragment {
  for (const span of text.querySelectorAll('span')) {
    span.replaceWith(...span.childNodes)
  }
  return text
}

/** Many pages have a list between two items of another, where the browser doesn't count it. */
function nestLists(text: DocumentFragment): DocumentFragment {
  for (const list of text.querySelectorAll(':is(ol, ul) > :is(ol, ul)')) {
    const item = list.previousElementSibling
    if (item) {
      item.append(list)
    } else {
      list.parentElement!.before(list)
    }
  }
  return text
}

const LABEL = 'data-label'

/** Markdown counts only from one number to the next. Other items are lines that begin with what the page shows. */
function labelItems(text: DocumentFragment): DocumentFragment {
  for (const list of text.querySelectorAll('ol')) {
    const items = [...getItemNumbers(list)]
    const [, start = 1] = items[0] ?? []
    if (/^[ai]$/i.test(list.type) || items.some(([, number], at) => number !== start + at)) {
      for (const [item, number] of items) {
        item.setAttribute(LABEL, writeItemNumber(number, list.type))
      }
    }
    list.start = start
  }
  return text
}

const isLabelled = (node: Node | null | undefined): boolean =>
  node instanceof Element && node.hasAttribute(LABEL)

/** Gives Markdown, in which headings are plain text. */
export function convertHtmlToText(html: string, documentUrl: string): string {
  const converter = new TurndownService({ bulletListMarker: '•' as '*', emDelimiter: '*' })
  // The text is read by people, who would see every backslash.
  converter.escape = (text) => text
  converter.addRule('inlineLink', {
    filter: (node) => node.nodeName === 'A' && Boolean(node.getAttribute('href')),
    replacement: (content, node) =>
      `[${content}](${makeAbsolute((node as Element).getAttribute('href')!, documentUrl)})`,
  })
  converter.addRule('heading', {
    filter: ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'],
    replacement: (content) => `\n\n${content}\n\n`,
  })
  converter.addRule('image', {
    filter: 'img',
    replacement: (_content, node) => {
      const image = node as Element
      const source = makeAbsolute(image.getAttribute('src') ?? '', documentUrl)
      const title = joinLines(image.getAttribute('title'))
      return source
        ? `![${joinLines(image.getAttribute('alt'))}](${source}${title && ` "${title}"`})`
        : ''
    },
  })
  converter.addRule('labelledItem', {
    filter: isLabelled,
    // Behind another blank, a number would begin a list.
    replacement: (content, node) => {
      const line = `${(node as Element).getAttribute(LABEL)}.\u00A0${content.trim()}`
      const end = content.endsWith('\n') ? '\n\n' : '  \n'
      return node.nextSibling ? line + end : line
    },
  })
  converter.addRule('listOfLines', {
    filter: (node) =>
      /^[OU]L$/.test(node.nodeName) &&
      (isLabelled(node.firstElementChild) || isLabelled(node.parentElement)),
    replacement: (content) => `\n\n${content}\n\n`,
  })
  converter.remove('style')
  const text = labelItems(nestLists(unwrapSpans(joinCode(removeStruck(parseInertHtml(html))))))
  return writeMathInLine(converter.turndown(joinWords(endWordsBeforeLine(text))).trim(), html)
}
