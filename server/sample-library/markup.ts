/*
 * Turns the markup of the sample texts into HTML in two stages: the text is cut into blocks, each
 * of which is judged by its first line, and then the marks inside the lines are replaced.
 * `makeEpub` works on the result by pattern, so the exact form of the tags matters beyond this
 * place.
 */
import { escapeHtml } from '../pages/escapeHtml'

/**
 * The sample texts are written in a small Markdown: blocks between empty lines, "## " headings,
 * "> " quotes, "- " and "1. " lists, "| " tables, four blanks before code, and pictures as
 * "![caption](hills-dusk-1)". Lines that begin with "<" are HTML already.
 */
export function renderMarkup(text: string): string {
  // Empty lines split everything, code and ready HTML included, so neither can hold one inside a
  // block.
  return text
    .trim()
    .split(/\n{2,}/)
    .map(renderBlock)
    .join('\n')
}

function renderBlock(block: string): string {
  const lines = block.split('\n')
  const first = lines[0]!
  const heading = first.match(/^(#{2,4}) (.*)$/)
  const picture = first.match(/^!\[(.*)\]\((.+)\)$/)
  if (heading) {
    // The number of "#" gives the level, from h2 to h4. A single "#" is no heading here and stays
    // in a paragraph.
    const level = heading[1]!.length
    return `<h${level}>${renderInline(heading[2]!)}</h${level}>`
  }
  if (picture) {
    const caption = picture[1] && `<figcaption>${renderInline(picture[1])}</figcaption>`
    // `makeEpub` finds pictures by exactly this form of the tag, so another attribute here would
    // keep them out of the book.
    return `<figure><img src="/pictures/${picture[2]}.png">${caption}</figure>`
  }
  if (first.startsWith('<')) {
    return block
  }
  if (first.startsWith('    ')) {
    return `<pre><code>${escapeHtml(lines.map((line) => line.slice(4)).join('\n'))}</code></pre>`
  }
  if (first.startsWith('> ')) {
    return `<blockquote><p>${renderInline(lines.map((line) => line.slice(2)).join(' '))}</p></blockquote>`
  }
  if (first.startsWith('- ')) {
    return list('ul', lines, /^- /)
  }
  if (first.startsWith('1. ')) {
    return list('ol', lines, /^\d+\. /)
  }
  if (first.startsWith('| ')) {
    // The outer bars yield an empty piece at each end, which `slice` drops: "| a | b |" gives " a
    // " and " b ". A row therefore needs its closing bar, and the second line is already data, not
    // a ruler.
    const [head, ...rows] = lines.map((line) => line.split('|').slice(1, -1))
    return `<table><thead>${row('th', head!)}</thead><tbody>${rows.map((cells) => row('td', cells)).join('')}</tbody></table>`
  }
  return `<p>${renderInline(lines.join(' '))}</p>`
}

function list(tag: string, lines: string[], mark: RegExp): string {
  const items = lines.map((line) => `<li>${renderInline(line.replace(mark, ''))}</li>`)
  return `<${tag}>${items.join('')}</${tag}>`
}

function row(tag: string, cells: string[]): string {
  return `<tr>${cells.map((cell) => `<${tag}>${renderInline(cell.trim())}</${tag}>`).join('')}</tr>`
}

function renderInline(text: string): string {
  // Escaping comes first, or it would destroy the tags added below. Bold goes before italics,
  // whose pattern would otherwise take the inner stars of "**a**".
  return escapeHtml(text)
    .replace(/`([^`]+)`/g, '<code>$1</code>')
    .replace(/\[([^\]]+)\]\(([^)]+)\)/g, '<a href="$2">$1</a>')
    .replace(/\*\*(.+?)\*\*/g, '<strong>$1</strong>')
    .replace(/\*([^*]+)\*/g, '<em>$1</em>')
}

/** Apps look a line up by its time, written as short as it goes. */
export function renderTranscript(lines: [start: number, text: string][]): string {
  // A number is printed without needless zeros, so 12.50 becomes "12.5" and 3.0 becomes "3".
  return `<p>${lines.map(([start, text]) => `<span data-qv-start="${start}">${text}</span>`).join(' ')}</p>`
}
