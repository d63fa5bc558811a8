/** The reading page numbers its paragraphs by the same rule. */
const BREAKS = new Set(
  `address article aside blockquote br caption center dd details div dl dt figcaption figure footer
  h1 h2 h3 h4 h5 h6 header hgroup hr li main nav ol p pre section summary table td th tr ul`.split(
    /\s+/,
  ),
)
const UNSPOKEN = new Set(['script', 'style', 'template', 'rt', 'rp'])

/** What is read aloud, in order: each run of text between the edges of blocks or line breaks. */
export function spokenParagraphsOf(root: Node): string[] {
  const paragraphs = ['']
  const visit = (parent: Node) => {
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      const name = node.nodeName.toLowerCase()
      if (name === '#text') {
        paragraphs[paragraphs.length - 1] += node.nodeValue!.replaceAll('\u2060', '')
      } else if (BREAKS.has(name)) {
        paragraphs.push('')
        visit(node)
        paragraphs.push('')
      } else if (!UNSPOKEN.has(name)) {
        visit(node)
      }
    }
  }
  visit(root)
  return paragraphs.filter((text) => text.trim())
}
