/** An XML file may begin by giving names to signs of its own. That beginning is taken away. */
export function expandEntities(text: string): string {
  const [beginning] = text.match(/<!DOCTYPE[^[<>]*\[.*?\]\s*>/s) ?? []
  if (!beginning?.includes('<!ENTITY')) {
    return text
  }
  const declarations = beginning.matchAll(
    /<!ENTITY\s+([\w.-]+)\s+(?:"([^"]{0,200})"|'([^']{0,200})')/g,
  )
  const values = new Map([...declarations].map(([, name, one, other]) => [name, one ?? other]))
  return text
    .replace(beginning, '')
    .replace(/&([\w.-]+);/g, (whole, name) => values.get(name) ?? whole)
}
