import { countBy, maxBy, uniq } from 'lodash-es'
import { measureText } from './measureText'
import { getLength } from './partsOfSite'
import { renameElement } from './renameElement'
import { tidyLine } from './tidyLine'
import { REMARK_NAMES } from './wordsOfSite'

/** Apps draw a line along each, and the answers to it further in. */
export const POST = 'qv-discussion-post'
const MARGIN = /(?:margin|padding)-left:\s*(\d+)/
const WIDEST_STEP = 60
/** Of several answers. */
const LIST = /comments|replies|list/i
const SEPARATORS = /^[\s|·•]+$/

/** On some sites only an indent tells who answers whom, or a box within another, which shows by the site's sheet alone. */
export function nestAnswers(text: Element): void {
  for (const box of [text, ...text.querySelectorAll('div')]) {
    nestIndented([...box.children])
  }
  for (const box of findNested(text)) {
    makePost(box)
  }
  removeCommands([...text.querySelectorAll(`.${POST}`)])
}

function nestIndented(parts: Element[]): void {
  const indents = parts.map(readIndent)
  const boxes = parts.filter((_, at) => indents[at] !== undefined)
  const [least = 0, next = least] = uniq(boxes.map(readIndent)).sort((a, b) => a! - b!)
  // Letters and menus are put together with empty pictures, too.
  if (
    next === least ||
    next! - least! > WIDEST_STEP ||
    !boxes.every(beginsWithName) ||
    !boxes.some((it) => measureText(it).get(it)!.prose > 0)
  ) {
    return
  }
  /** Those that the last one stands in, the innermost last. */
  const open: { post: Element; indent: number }[] = []
  for (const [at, box] of parts.entries()) {
    const indent = indents[at]
    if (indent !== undefined) {
      while (open.length > 0 && open.at(-1)!.indent >= indent) {
        open.pop()
      }
      findSpacer(box)?.remove()
      const post = makePost(box)
      open.at(-1)?.post.append(post)
      open.push({ post, indent })
    }
  }
}

/** Of who wrote it, which leads to more about them. */
function beginsWithName(box: Element): boolean {
  const link = [...box.querySelectorAll('a')].find((it) => getLength(it) > 0)
  return link !== undefined && box.textContent!.trim().startsWith(link.textContent!.trim())
}

function readIndent(part: Element): number | undefined {
  const [, margin] = MARGIN.exec(part.getAttribute('style') ?? '') ?? []
  const indent = REMARK_NAMES.test(part.className) ? margin : undefined
  const width = indent ?? findSpacer(part)?.getAttribute('width')
  return width == null ? undefined : Number(width)
}

/** An empty picture in a cell of its own. */
function findSpacer(part: Element): Element | undefined {
  const picture = part.querySelector('img')
  return picture?.matches('[width][height="1"]') && getLength(picture.parentElement!) === 0
    ? picture
    : undefined
}

/** Lists of answers stand in one another, too, but there are more answers. */
function findNested(text: Element): Element[] {
  const boxes = [...text.querySelectorAll('div[class]')].filter((it) => getLength(it) > 0)
  const names = boxes.flatMap((it) =>
    [...it.classList].filter((name) => REMARK_NAMES.test(name) && !LIST.test(name)),
  )
  const counts = countBy(names)
  const listOf = (name: string) => boxes.filter((it) => it.classList.contains(name))
  const nested = Object.keys(counts).filter((name) => {
    const all = listOf(name)
    return all.some((it) => all.some((other) => other !== it && other.contains(it)))
  })
  const name = maxBy(nested, (it) => counts[it])
  return name === undefined ? [] : listOf(name)
}

function makePost(box: Element): Element {
  const post = renameElement(box, 'article')
  post.className = POST
  return post
}

/** Such as "reply" and "report", which stand below each. */
function removeCommands(posts: Element[]): void {
  const lists = [...new Set(posts.flatMap((it) => [...it.querySelectorAll('ul')]))]
  const read = (list: Element) => [...list.children].map((it) => tidyLine(it.textContent!))
  const counts = countBy(lists.flatMap(read))
  for (const list of lists) {
    const { words, linked } = measureText(list).get(list)!
    const isOfMost = (it: string) => counts[it]! > 1 && counts[it]! >= posts.length / 2
    if (words === linked && read(list).every(isOfMost)) {
      list.remove()
    }
  }
  for (const part of posts.flatMap((it) => [...it.querySelectorAll('span')])) {
    if (SEPARATORS.test(part.textContent!)) {
      part.remove()
    }
  }
}
