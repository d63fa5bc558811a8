import { intersection, maxBy, sumBy, union } from 'lodash-es'
import { isHeadingOf } from './findHeadline'
import { isSchedule } from './isSchedule'
import { markOwnPages } from './markOwnPages'
import { CONTACT, measureText, OWN_PAGE, SENTENCE, type Size } from './measureText'
import {
  beginsAsSite,
  getLength,
  HEADINGS,
  hasLinksAround,
  holdsParagraphs,
  isHidden,
  isOfSite,
  isTalk,
  isWhole,
  LONGEST_LEAD,
  leadsAround,
  leadsToFile,
  listTargets,
  nameKind,
  type Page,
  TOOLS,
} from './partsOfSite'
import { renameElement } from './renameElement'
import { tellsFacts } from './tellsFacts'

const BOXES = new Set('article aside center div form main section'.split(' '))

/** In the address of a page that people write together. */
const THREAD =
  /[/.?=](forums?|topics?|threads?|discussions?|questions?|showthread|viewtopic)(?=[/.?&=]|$)/i
const TYPES = /"@type"\s*:\s*("[^"]*"|\[[^\]]*\])/g
const THREAD_TYPES = /DiscussionForumPosting|QAPage/
/** Below these, others only remark on them. */
const WORK_TYPES = /Article|BlogPosting|Recipe/
/** Of a text that stands for itself where the page doesn't say that it is one. */
const SHORTEST_TEXT = 1000

const PICTURES = 'img, video, audio, embed, svg'

/**
 * The text is the page without its site: all that stands in the part that holds the text, in the page's order, but
 * for what is certain to be the site's.
 */
export function findText(
  document: Document,
  title: string,
  namesOfSite: Element[],
  url: URL,
): Element {
  const { href, hostname: host } = url
  const types = [...document.querySelectorAll('[itemtype], script[type="application/ld+json"]')]
    .map((it) => it.getAttribute('itemtype') ?? it.textContent!.match(TYPES))
    .join()
  const isWork = WORK_TYPES.test(types)
  const isThread = THREAD_TYPES.test(types) || (!isWork && THREAD.test(href))
  // Some programs write this on each page.
  const isCalledArticle =
    document.querySelector('meta[property="og:type"][content="article"]') !== null
  const shortestText = isWork || isCalledArticle ? SENTENCE : SHORTEST_TEXT
  markOwnPages(document.body, url)
  for (const part of document.body.querySelectorAll(TOOLS)) {
    if (part.localName === 'nav' && (part.querySelector(OWN_PAGE) ?? holdsText(part))) {
      renameElement(part, 'div')
    } else if (isContentsWithName(part)) {
      part.parentElement!.remove()
    } else {
      part.remove()
    }
  }
  // Some hold only what stands above the text.
  const mains = [...document.querySelectorAll('main, [role="main"]')].filter(
    (it) => getLength(it) > Math.min(getLength(document.body) / 20, LONGEST_LEAD),
  )
  const headings = [...document.querySelectorAll('h1, h2')]
  const headline =
    headings.find((it) => isHeadingOf(it, title)) ??
    headings.find((it) => it.localName === 'h1' && !namesOfSite.includes(it))
  const core = mains.length === 1 ? mains[0]! : document.body
  // Some stand only around the paragraphs, and not around the pictures and boxes that go with them.
  let main: Element = core
  while (headline && !main.contains(headline)) {
    main = main.parentElement!
  }
  main.prepend(...findPicturesAbove(main, host))
  for (let box = main; box !== document.body; box = box.parentElement!) {
    if ([...box.parentElement!.children].some((it) => it !== box && isOfOffice(it))) {
      main = box.parentElement!
    }
  }
  unfoldTables(main)
  if (!isThread) {
    leaveOut((part, page) => isTalk(part, page, shortestText), main, headline, host)
  }
  leaveOut(isOfSite, main, headline, host)
  // Until now they told what is a bar of them.
  for (const control of main.querySelectorAll('button, input')) {
    control.remove()
  }

  const sizes = measureText(main)
  const article =
    (headline && !core.contains(headline) ? undefined : findArticle(core, headline, sizes)) ??
    (core === main ? undefined : core)
  const text = (article && findWhole(article, main, headline, sizes, host)) ?? main
  const opening = headline && opensText(headline, text, title, namesOfSite) ? headline : undefined
  leaveOutMenus(text, opening, sizes)
  leaveOutEdges(text, opening, sizes, host)
  unfoldEmptied(text)
  return text
}

/** What stands above the list, in the languages whose blogs have one most often. */
const CONTENTS =
  /^(?:(?:table of )?contents|[io]n this (?:article|guide|page|post)|inhalt(?:sverzeichnis)?|sommaire|table des matières|(?:tabla de )?contenidos?|índice|indice|sommario|inhoud(?:sopgave)?|conteúdo|sumário|innehåll|indhold|innhold|sisällys|spis treści|obsah|içindekiler|содержание|оглавление|目次|目录|目錄|목차)\P{L}*$/iu

/** Posts have their list of contents below a line that says so, and nothing else in that box. */
function isContentsWithName(part: Element): boolean {
  const box = part.parentElement!
  return (
    part.localName === 'nav' &&
    box.localName === 'div' &&
    !box.querySelector('audio, embed, iframe, img, video') &&
    CONTENTS.test(box.textContent!.replace(part.textContent!, '').trim())
  )
}

/** Some programs put the picture of a text between the site's head and the box with the text. */
function findPicturesAbove(main: Element, host: string): Element[] {
  const parts = [...main.ownerDocument.body.querySelectorAll('*')]
  // Its picture may have a box of its own beside that of its name.
  const isOfCard = ({ parentElement: box }: Element) =>
    [box!, box!.parentElement!].some((it) => !it.contains(main) && hasLinksAround(it, host))
  return parts
    .slice(0, Math.max(parts.indexOf(main), 0))
    .filter(
      (it) =>
        it.matches('figure, .wp-post-image') &&
        !it.contains(main) &&
        !it.parentElement!.closest('aside, figure, footer, header') &&
        [it, ...it.querySelectorAll('img')].some(
          (img) => img.localName === 'img' && !isLink(img),
        ) &&
        !isOfCard(it),
    )
}

/** Its hours, or whom to call, below a heading. */
const isOfOffice = (part: Element): boolean =>
  !part.matches('header, footer') &&
  part.querySelector(HEADINGS) !== null &&
  (tellsFacts(part) || part.querySelector(CONTACT) !== null)

/** Some page builders put answers and the names of tabs into one. */
const holdsText = (nav: Element): boolean =>
  nav.querySelector('[role="tablist"]') !== null ||
  isShortAnswer(nav) ||
  [...nav.querySelectorAll('p, div')].some(
    (it) => !it.querySelector('p, div') && !it.closest('a') && /[.!。]\s*$/.test(it.textContent!),
  )

/** Such as hours or a price, below what it answers. A menu has few words but those of its links. */
function isShortAnswer(nav: Element): boolean {
  const { words, linked } = measureText(nav).get(nav)!
  return (
    nav.previousElementSibling !== null &&
    getLength(nav.previousElementSibling) > 0 &&
    linked < words / 4 &&
    /\d/.test(nav.textContent!) &&
    !nav.querySelector('button')
  )
}

/** The first heading of a page without a headline may be a chapter's, and stand anywhere. */
function opensText(
  headline: Element,
  text: Element,
  title: string,
  namesOfSite: Element[],
): boolean {
  const isTitle = isHeadingOf(headline, title)
  const headings = [...text.querySelectorAll('h1, h2, h3')].filter(
    (it) => !namesOfSite.includes(it),
  )
  return (
    (isTitle && headline.localName === 'h1') ||
    (headings[0] === headline &&
      (isTitle || headings.every((it) => it === headline || it.localName !== 'h1')))
  )
}

/** With the name of who made it, or with where else it is shown. */
const isPicture = (part: Element, { linked }: Size): boolean =>
  linked < SENTENCE &&
  [...part.querySelectorAll('img, video, audio, embed')].some((it) => !isLink(it))

/** To something else than the whole picture. */
function isLink(part: Element): boolean {
  const link = part.closest('a')
  return link !== null && !leadsToFile(link)
}

/** Of a picture, that has nothing else beside it. A card leads on by all of its words. */
function isCredit(part: Element, size: Size, host: string): boolean {
  const figure = part.matches('figure') ? part : part.querySelector('figure')
  return (
    figure !== null &&
    getLength(figure) === getLength(part) &&
    isPicture(figure, size) &&
    (size.linked < size.words || !hasLinksAround(part, host))
  )
}

/** What stands above the headline and leads elsewhere. Some sites list half of their stories there. */
function leaveOutMenus(
  text: Element,
  headline: Element | undefined,
  sizes: Map<Element, Size>,
): void {
  const menus: Element[] = []
  for (let box = headline; box && box !== text; box = box.parentElement ?? undefined) {
    for (let part = box.previousElementSibling; part; part = part.previousElementSibling) {
      const size = sizes.get(part)!
      if (
        size.linked > size.words / 4 &&
        part.localName !== 'p' &&
        !isPicture(part, size) &&
        !isWarning(part, size)
      ) {
        menus.push(part)
      }
    }
  }
  for (const menu of menus) {
    menu.remove()
  }
}

/** A timetable, for one: most programs for writing make none of its cells a heading. */
const isGrid = (rows: Element[]): boolean =>
  rows.filter(({ childElementCount }) => childElementCount > 2).length > 2

/** The names of its columns: a few words each, above as many cells. */
function hasHead(rows: Element[]): boolean {
  // Above them, one cell may name the table; but old sites have their name there, and their menu below.
  const start = rows.findIndex((it) => it.childElementCount > 1)
  const [first, second] = rows.slice(start)
  return (
    first !== undefined &&
    first.childElementCount > 1 &&
    first.childElementCount === second?.childElementCount &&
    rows.slice(0, start + 1).every((row) => [...row.children].every(isName)) &&
    !(start > 0 && [...second.children].some(isMenu))
  )
}

function isMenu(cell: Element): boolean {
  const links = [...cell.querySelectorAll('a')]
  return links.length > 1 && sumBy(links, getLength) === getLength(cell)
}

function isName(cell: Element): boolean {
  const length = getLength(cell)
  const bold = cell.querySelector('b, strong')
  return (
    length > 0 &&
    (length < SENTENCE / 2 || (bold !== null && getLength(bold) === length)) &&
    !cell.querySelector('a, img')
  )
}

/** Its cells may hold smaller tables. Old forums name two columns: who wrote and what. */
function isNamed([head, ...others]: Element[]): boolean {
  const names = [...head!.children].filter((it) => it.localName === 'th')
  const facts = others.filter((row) => row.querySelector(':scope > th + td'))
  return (names.length > 2 && names.length === others[0]?.childElementCount) || facts.length > 1
}

/** Newsletters and old pages put their boxes beside and below one another with tables. */
function unfoldTables(main: Element): void {
  for (const table of [...main.querySelectorAll('table')].reverse()) {
    const rows = listOwn(table, 'tr')
    if (
      rows.every((row) => row.childElementCount === 1) ||
      (rows.length === 1 && table.parentElement!.closest('table')) ||
      (table.querySelector('table') && !isNamed(rows)) ||
      (!isGrid(rows) &&
        !hasHead(rows) &&
        !table.querySelector('th') &&
        table.querySelector('td :is(h1, h2, h3), td > p + p + p'))
    ) {
      unfold(table)
    }
  }
}

const listOwn = (table: Element, selector: string): Element[] =>
  [...table.querySelectorAll(selector)].filter((it) => it.closest('table') === table)

function unfold(table: Element): void {
  // Outside a table of its own, a browser takes it for the end of the cell around it.
  for (const column of listOwn(table, 'colgroup, col')) {
    column.remove()
  }
  for (const part of [...listOwn(table, 'caption, td, th, tr, tbody, thead, tfoot'), table]) {
    renameElement(part, 'div')
  }
}

/** Its first columns were for what only the site itself needs, such as votes. */
function unfoldEmptied(text: Element): void {
  const isFilled = (cell: Element) => getLength(cell) > 0 || cell.querySelector(PICTURES) !== null
  for (const table of text.querySelectorAll('table:not(:has(th))')) {
    if (listOwn(table, 'tr').every((row) => ![...row.children].slice(0, -1).some(isFilled))) {
      unfold(table)
    }
  }
}

/** Of the notes that the text leads to. */
function findHolders(main: Element): Set<Element> {
  const targets = listTargets(main)
  const holders = new Set<Element>()
  for (const note of main.querySelectorAll('li[id], p[id]')) {
    let box = targets.has(note.id) ? note.parentElement : null
    while (box && !holders.has(box)) {
      holders.add(box)
      box = box.parentElement
    }
  }
  return holders
}

const NOTHING = { boxes: 0, words: 0, linked: 0, prose: 0 }

function leaveOut(
  isOther: (part: Element, page: Page) => boolean,
  main: Element,
  headline: Element | undefined,
  host: string,
): void {
  const sizes = measureText(main)
  const kinds = new Map<string, Size & { boxes: number }>()
  for (const [part, size] of sizes) {
    for (const name of new Set([part.className, ...part.classList].filter(Boolean))) {
      const kind = nameKind(part, name)
      const { boxes, words, linked, prose } = kinds.get(kind) ?? NOTHING
      kinds.set(kind, {
        boxes: boxes + 1,
        words: words + size.words,
        linked: linked + size.linked,
        prose: prose + size.prose,
      })
    }
  }
  const page = {
    ...{ headline, host, sizes, kinds, hasBegun: false, above: 0 },
    size: sizes.get(main)!,
    holders: findHolders(main),
  }
  // Until the end: what opens an answer tells that it is one.
  const others: Element[] = []
  const visit = (box: Element) => {
    for (const part of box.children) {
      const { above } = page
      if (isOther(part, page)) {
        others.push(part)
      } else {
        if (isWhole(part)) {
          // Formulas and dates may stand there a second time, for programs.
          others.push(
            ...[...part.querySelectorAll('span')].filter((it) => isHidden(it, sizes.get(it)!)),
          )
        } else {
          visit(part)
        }
        const { prose, words, linked } = sizes.get(part)!
        page.hasBegun ||= prose > 0
        if (part === headline) {
          page.above = 0
        } else if (!headline || !part.contains(headline)) {
          page.above = above + words - linked
        }
      }
    }
  }
  visit(main)
  // A page is never nothing but its site, whatever its boxes are called.
  const getPlain = (part: Element) => sizes.get(part)!.words - sizes.get(part)!.linked
  const largest = maxBy(others, getPlain)
  const rest =
    sumBy(others, (it) => -getPlain(it)) + getPlain(main) - (headline ? getPlain(headline) : 0)
  for (const part of others) {
    if (part !== largest || rest > Math.min(SENTENCE, getPlain(part) / 10)) {
      part.remove()
    }
  }
}

/** Of a story of its own, which leads to it, and not to a place in the text. */
const HEADLINES = 'h1, a:not([href^="#"]) :is(h2, h3), :is(h2, h3) a:not([href^="#"])'

/** Beside it stand others, such as the next story. Posts of a thread have no headings. */
function findArticle(
  main: Element,
  headline: Element | undefined,
  sizes: Map<Element, Size>,
): Element | undefined {
  const articles = [...main.querySelectorAll('article:not(article article)')]
  const article = headline
    ? articles.find((it) => it.contains(headline))
    : articles.find(() => articles.length === 1)
  const getPlain = (it: Element) => sizes.get(it)!.words - sizes.get(it)!.linked
  const loose = articles.reduce((rest, it) => rest - getPlain(it), getPlain(main))
  return article &&
    getPlain(article) >= loose &&
    articles.every((it) => it === article || it.querySelector(HEADLINES))
    ? article
    : undefined
}

const WARNING = /(?<![a-z])(alert|caution|danger|recall|warning)(?![a-z])/i
/** What sites warn of by themselves. */
const TROUBLE = /browser|cookie|javascript|log(ged)? ?in/i

/** Of what the text is about, such as "Not for children under 2". */
const isWarning = (part: Element, { words, linked }: Size): boolean =>
  isCalledWarning(part) &&
  linked <= words / 2 &&
  words > 0 &&
  !TROUBLE.test(part.textContent!) &&
  !beginsAsSite(part)

const isCalledWarning = (part: Element): boolean =>
  WARNING.test(`${part.className} ${part.getAttribute('aria-label') ?? ''}`) ||
  part.matches('[role="alert"], [role="note"]') ||
  (part.childElementCount === 1 && isCalledWarning(part.firstElementChild!))

/** Facts and ingredients of a text are short, too, but have headings and lead nowhere. */
const isSide = (part: Element, { words, linked, prose }: Size): boolean =>
  part.localName === 'aside' &&
  words - linked < SENTENCE &&
  prose === 0 &&
  (linked > 0 || !part.querySelector(HEADINGS)) &&
  !isWarning(part, { words, linked, prose }) &&
  !tellsFacts(part) &&
  !part.querySelector(CONTACT)

/** Though all of it may lead on, or stand above the headline. */
const isOfText = (part: Element, size: Size): boolean =>
  isWarning(part, size) || (isSchedule(part) && !beginsAsSite(part))

/** Which only a text has, however short. */
const LINES = 'address, blockquote, dd, figcaption, li, p, pre, td, time'

/** Of a page's scripts. */
const DATA = /^\s*\{\s*"\w+":/

/** With what belongs to it but stands beside it, such as a recipe or the hours of a museum. */
function findWhole(
  article: Element,
  main: Element,
  headline: Element | undefined,
  sizes: Map<Element, Size>,
  host: string,
): Element {
  // In the page's order. The library's own comparison of places only tells which one lies deeper.
  const parts = [...sizes.keys()]
  const above = new Set(
    headline && !article.contains(headline) ? parts.slice(0, parts.indexOf(headline)) : [],
  )
  const isAbove = (part: Element) => parts.indexOf(part) < parts.indexOf(article)
  const targets = listTargets(article)
  const isNote = (part: Element) =>
    [...part.querySelectorAll('li[id], p[id]')].some((it) => targets.has(it.id))
  /** Of other sites, and not of what else there is to read on this one. */
  const isListOfSources = (part: Element) =>
    part.querySelector(`:is(${HEADINGS}) ~ :is(ol, ul)`) !== null &&
    [...part.querySelectorAll('a')].every((it) => !leadsAround(it, host))
  /** The names in it may all lead on, as those of clubs and candidates do. */
  const isTableOfFacts = (part: Element) =>
    part.querySelector('table th') !== null &&
    part.querySelector(HEADINGS) !== null &&
    sizes.get(part)!.linked < sizes.get(part)!.words * 0.8
  /** And not a chapter with a card. */
  const isBoxOfStories = (part: Element) => {
    const stories = [...part.querySelectorAll('article:not(article article)')]
    return (
      stories.length > 0 &&
      sizes.get(part)!.prose - sumBy(stories, (it) => sizes.get(it)!.prose) < LONGEST_LEAD
    )
  }
  const isOther = (part: Element) => {
    const { words, linked } = sizes.get(part)!
    if (isNote(part) || isOfText(part, sizes.get(part)!)) {
      return false
    }
    // Banners and badges lead elsewhere.
    const holdsMore = [part, ...part.querySelectorAll('*')].some(
      (it) =>
        it.matches(OWN_PAGE) || (it.matches(`${PICTURES}, ${HEADINGS}, ${LINES}`) && !isLink(it)),
    )
    return (
      (linked > words / 3 &&
        !isListOfSources(part) &&
        !isTableOfFacts(part) &&
        !(isAbove(part) && isCredit(part, sizes.get(part)!, host))) ||
      (above.has(part) && !part.contains(headline!)) ||
      (words < SENTENCE && !holdsMore) ||
      part.localName === 'article' ||
      isSide(part, sizes.get(part)!) ||
      [...part.querySelectorAll('h1')].some((it) => it !== headline) ||
      isBoxOfStories(part) ||
      beginsAsSite(part) ||
      DATA.test(part.textContent!)
    )
  }
  let whole = article
  for (let box = article; box !== main; box = box.parentElement!) {
    const beside = [...box.parentElement!.children].filter((it) => it !== box)
    const others = beside.filter(isOther)
    if (others.length < beside.length) {
      whole = box.parentElement!
    }
    for (const part of others) {
      part.remove()
    }
  }
  return whole
}

/** Of the tables that letters are put together with. */
const LAYOUT = '[cellpadding], [role="presentation"]'

/**
 * Beside the box with most of the text, and below the text, stand its notes and sources, and also the menus of the
 * site and what else there is to read on it.
 */
function leaveOutEdges(
  text: Element,
  headline: Element | undefined,
  sizes: Map<Element, Size>,
  host: string,
): void {
  const getWords = (box: Element) => sizes.get(box)!.words
  const getPlain = (box: Element) => getWords(box) - sizes.get(box)!.linked
  const targets = listTargets(text)
  // Old programs name the link from a note to its mark.
  const isNote = (part: Element) =>
    [part, ...part.querySelectorAll('[id]')].some((it) => targets.has(it.id)) ||
    [...part.querySelectorAll('a[name][href^="#"]:not([href="#"])')].some((it) =>
      targets.has(it.getAttribute('name')!),
    )
  const isOther = (part: Element) => {
    if (
      part.localName === 'p' ||
      isNote(part) ||
      (headline && part.contains(headline)) ||
      isOfText(part, sizes.get(part)!)
    ) {
      return false
    }
    const links = [...part.querySelectorAll('a')].filter((it) => leadsAround(it, host))
    const headings = [...part.querySelectorAll(HEADINGS)]
    const plain = headings.reduce((rest, it) => rest - getPlain(it), getPlain(part))
    return (
      (links.length > 1 && plain < getWords(part) / 10) ||
      (headings.length > 0 &&
        !part.closest('article') &&
        headings.every((it) => links.some((link) => link.contains(it) || it.contains(link))) &&
        !holdsParagraphs(part, host, sizes)) ||
      (isSide(part, sizes.get(part)!) && part.previousElementSibling?.matches('div, section'))
    )
  }

  /** A few words: with as many in links, or above the headline. Hours, prices or a signature are the text's. */
  const isShort = (part: Element, isAbove: boolean) =>
    getPlain(part) < (isAbove && !headline ? SENTENCE / 3 : SENTENCE) &&
    (isAbove || getPlain(part) < getWords(part) * 0.75)
  const hasPicture = (part: Element) =>
    part.matches(PICTURES) || part.querySelector(PICTURES) !== null

  const others: Element[] = []
  const visit = (box: Element) => {
    const parts = [...box.children]
    const core = parts.find((it) => BOXES.has(it.localName) && getWords(it) > getWords(box) / 2)
    if (core) {
      const isAround =
        text.localName === 'body' && (headline ? core.contains(headline) : box === text)
      const above = parts.slice(0, parts.indexOf(core))
      // The site's head and foot have links. What a letter is about has one: the button below it.
      const isOfLetter = parts.every(
        (it) =>
          it === core || it.querySelectorAll('a, input').length <= (above.includes(it) ? 0 : 1),
      )
      const isNotice = (part: Element) =>
        isOfLetter &&
        above.includes(part) &&
        part.matches(LAYOUT) &&
        /[.!。！]\s*$/.test(part.textContent!)
      const isStray = (part: Element) =>
        isAround &&
        !isNotice(part) &&
        isShort(part, above.includes(part)) &&
        !isNote(part) &&
        !hasPicture(part)
      const isText = (it: Element) =>
        it === core ||
        isAlike(it, core) ||
        (!(headline && core.contains(headline)) && isAnswerBeside(it, core)) ||
        (getWords(it) > 0 && !isOther(it) && !isStray(it))
      const [first, last] = [parts.findIndex(isText), parts.findLastIndex(isText)]
      // Between two parts stand the button that a letter is about, tables, and lists of links that are chapters or that
      // a paragraph introduces. What a line leads to may also be the last one.
      const belongsBetween = (it: Element) =>
        isOther(it)
          ? isTable(it) ||
            isOfChapter(it, host) ||
            it.previousElementSibling?.localName === 'p' ||
            (isSide(it, sizes.get(it)!) && !hasLinksAround(it, host))
          : it.querySelectorAll('a').length < 3
      const isPart = (it: Element, at: number) =>
        !leadsToMore(it) &&
        (endsWithColon(it.previousElementSibling) ||
          (at > first && (isCallToAct(it) || (at < last && belongsBetween(it)))))
      others.push(
        ...parts.filter((it, at) => !isText(it) && (isOther(it) || isStray(it)) && !isPart(it, at)),
      )
      visit(core)
      return
    }
    const isText = (part: Element) => !isOther(part) && (getWords(part) > 0 || hasPicture(part))
    const first = parts.findIndex(isText)
    const isBody = box.localName === 'body'
    const isEnd = (part: Element) =>
      isOther(part) &&
      ((isBody &&
        !part.previousElementSibling?.matches(HEADINGS) &&
        !endsWithColon(part.previousElementSibling)) ||
        part.localName === 'aside' ||
        leadsToMore(part))
    const last = parts.findLastIndex((it) => isText(it) || (isOther(it) && !isEnd(it)))
    // The first stories of a letter may lead on where others don't. Cards only say a little of what they lead to.
    const isStory = (part: Element) =>
      isAlike(part, parts[first]!) && sizes.get(part)!.prose > sizes.get(parts[first]!)!.prose / 4
    others.push(
      ...parts.slice(0, Math.max(first, 0)).filter((it) => isOther(it) && !isStory(it)),
      ...parts.slice(last + 1).filter(isEnd),
    )
    // What the part before has, too, is no end, but one of the text's entries.
    const before = parts[last - 1]
    const isOfMany = before?.className && before.className === parts[last]!.className
    const isEntry = [...(before?.querySelectorAll(isOfMany ? 'div' : ':scope > *') ?? [])].some(
      isOther,
    )
    if (last >= 0 && BOXES.has(parts[last]!.localName) && !isEntry) {
      visit(parts[last]!)
    }
  }
  visit(text)
  // Else the page is a list of such links, as a manual's contents are below a short introduction.
  const sum = (measure: (part: Element) => number) =>
    others.reduce((total, it) => total + measure(it), 0)
  const rest = getPlain(text) - sum(getPlain)
  const isIntroduction =
    rest < LONGEST_LEAD && others.some((it) => it.querySelectorAll('li').length > 2)
  if (sum(getWords) < (isIntroduction ? rest / 2 : rest)) {
    for (const part of others) {
      part.remove()
    }
  }
}

/** Page builders number each box, or say how wide it is: "section_0", "element-3ad4f21", "width--full". */
const OF_ONE_BOX = /_\d+$|-[\da-f]{7}$|--/

/** Boxes for chapters have most of their names in common, not all: one is the last, or has a picture. */
const getKind = ({ localName, classList }: Element): string[] => [
  ...(localName === 'section' ? [localName] : []),
  ...[...classList].filter((it) => !OF_ONE_BOX.test(it)).map((it) => it.replace(/\d+/g, '')),
]

function isAlike(...parts: [Element, Element]): boolean {
  const kinds = parts.map(getKind)
  return intersection(...kinds).length > 0.55 * union(...kinds).length
}

/** What one of several people says, below a name that leads to more about them. */
const isAnswerBeside = (...parts: [Element, Element]): boolean =>
  intersection(...parts.map(getKind)).length > 0 &&
  parts.every((it) => it.firstElementChild?.matches(`:is(${HEADINGS}):has(a:not([href^="#"]))`))

/** Of one that is a list below its heading, or below a few words of it, and not the text's own. */
function isOfChapter({ previousElementSibling: before }: Element, host: string): boolean {
  const isShort = before !== null && getLength(before) < SENTENCE
  return before?.matches('h2, h3, h4') || (isShort && before.querySelector('h2, h3, h4'))
    ? !hasLinksAround(before, host)
    : isShort && isOfChapter(before, host)
}

const endsWithColon = (part: Element | null): boolean =>
  part?.localName === 'p' && part.textContent!.trim().endsWith(':')

const isTable = (part: Element): boolean =>
  part.localName === 'table' || part.querySelector(':scope > table') !== null

const BUTTON_NAMES = /btn|button|call-?to-?action|(?<![a-z])cta(?![a-z])/i

/** The button or the form that a letter, a course or an event is about. */
function isCallToAct(part: Element): boolean {
  const [link, ...others] = part.querySelectorAll('a[href]')
  if (!link || others.length > 0 || getLength(link) < getLength(part) || beginsAsSite(part)) {
    return false
  }
  const boxes = [link, part, ...part.querySelectorAll('[class]')]
  return leadsToFile(link) || boxes.some((it) => BUTTON_NAMES.test(it.className))
}

/** A list may also be what the text comes to: its steps, or all that it tells of. */
const leadsToMore = (part: Element): boolean =>
  [part, part.previousElementSibling].some((it) => it && beginsAsSite(it))
