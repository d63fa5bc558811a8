/*
 * Cleans documents with `qvSanitizeHtml`, puts the results into the page and collects traces of
 * code that ran. `show` has to come first; `findHoles` then fires events at all shown elements and
 * searches them. Both share the set `hacks`, which is filled by a global function that the
 * documents try to call.
 */
import { Category } from '#/foundations/documents/documentEnums'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'

/**
 * The arguments that follow the HTML in a call of `qvSanitizeHtml`, in its order, so that a rule
 * set can be spread into the call.
 */
type Options = [category: Category, isOriginalEmailView?: boolean, showTranscript?: boolean]

export const RULE_SETS: Record<string, Options> = {
  article: [Category.Article],
  newsletter: [Category.Email],
  book: [Category.EPUB],
  'original mail': [Category.Email, true],
  transcript: [Category.Video, false, true],
}

/** Wraps a document in what makes the rule set look into a hidden copy of it. */
const COVERS: Record<string, (html: string) => string> = {
  'original mail': (html) => `<script class="qv-email-original">${html}</script>`,
  transcript: (html) => `<script class="qv-enhanced-youtube-transcript">${html}</script>`,
}

/**
 * Indices of documents whose code ran. A set, because one document may call more than once.
 */
const hacks = new Set<number>()

function show(documents: string[], ruleSet: string): void {
  // Rule sets without a cover return the document unchanged.
  const cover = COVERS[ruleSet] ?? ((html: string) => html)
  documents.forEach((html, index) => {
    // The set drops the second entry if the cover changed nothing. A document is thus shown once
    // under 'article' and twice, bare and covered, under 'transcript'.
    for (const source of new Set([html, cover(html)])) {
      // Content of a template is inert: images do not load and handlers do not run until it is
      // moved into the page. The call inside each document gets its index first, so `hacked()` in
      // the fourth one becomes `hacked(3)`.
      const template = document.createElement('template')
      template.innerHTML = qvSanitizeHtml(
        source.replaceAll('hacked()', `hacked(${index})`),
        ...RULE_SETS[ruleSet]!,
      )
      const once = document.createElement('section')
      once.append(template.content)
      // The page copies text by its markup, which browsers parse in other ways the second time.
      const again = document.createElement('section')
      again.innerHTML = once.innerHTML
      document.body.append(once, again)
    }
  })
}

/** Everything that a reader might do to what is shown, and what must not be there at all. */
function findHoles(): { hacks: number[]; remains: string[] } {
  const elements = [...document.querySelectorAll<HTMLElement>('section *')]
  for (const element of elements) {
    // Covers handlers that wait for a reader or an animation. Those for loading and errors fire by
    // themselves, given time.
    for (const type of ['click', 'mouseover', 'focus', 'animationstart', 'toggle']) {
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }))
    }
  }
  // Looks at what is left, whether or not it ran. This matters for script elements, which browsers
  // do not run when they come from `innerHTML`, so `hacks` would not reveal them. The address test
  // skips leading characters that are not letters, digits or underscores, so spaces before
  // 'javascript' do not hide it.
  const remains = elements.flatMap((element) => [
    ...(/^(script|iframe|object|form|base|link|meta|template|mglyph|maction|annotation-xml|foreignobject)$/i.test(
      element.tagName,
    )
      ? [element.outerHTML]
      : []),
    ...[...element.attributes].flatMap(({ name, value }) =>
      /^on/i.test(name) ||
      (element instanceof MathMLElement && /href|src|altimg/.test(name)) ||
      (/^(href|src|xlink:href)$/.test(name) && /^\W*(javascript|vbscript|data:text)/i.test(value))
        ? [`${element.tagName} ${name}=${value}`]
        : [],
    ),
  ])
  return { hacks: [...hacks], remains }
}

const page = { show, findHoles }
export type SanitizerPage = typeof page

// The documents call `hacked` from inline code, which looks it up on `window`, so it has to be a
// global. The tests reach the page's functions the same way.
Object.assign(window, { sanitizerPage: page, hacked: (index: number) => hacks.add(index) })
// A message to this window also counts as code that ran, for example from an embedded page. Its
// source is not known, so it is noted as -1, which is no index of a document.
window.addEventListener('message', () => hacks.add(-1))
