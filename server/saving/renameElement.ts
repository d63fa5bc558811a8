/**
 * Moves attributes and children to a new element in its place; callers must go on with the
 * returned one.
 */
export function renameElement(element: Element, name: string): Element {
  const renamed = element.ownerDocument.createElement(name)
  for (const attribute of element.attributes) {
    renamed.setAttribute(attribute.name, attribute.value)
  }
  // Moved, not cloned: references to the children stay valid.
  renamed.append(...element.childNodes)
  element.replaceWith(renamed)
  return renamed
}
