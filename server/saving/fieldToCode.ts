import { renameElement } from './renameElement'

/** Apps show no fields, and blogs have code in them. */
export function fieldToCode(field: Element): Element {
  const code = renameElement(field, 'pre')
  // The light parser leaves such text as it is written.
  code.innerHTML = code
    .textContent!.replace(/^\s*<!\[CDATA\[\n?|\n?\]\]>\s*$/g, '')
    .replaceAll('<', '&lt;')
  return code
}
