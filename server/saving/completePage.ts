const HEAD_PARTS =
  /^(?:\s+|<!--[\s\S]*?-->|<!doctype[^>]*>|<\/?(?:html|head|meta|link|base)\b[^>]*>|<(title|style|script|noscript)\b[\s\S]*?<\/\1\s*>)*/i

/** Pages may leave out the tags around head and body; browsers add them, the light parser does not. */
export function completePage(page: string): string {
  if (/<body[\s>]/i.test(page)) {
    return page
  }
  const head = page.match(HEAD_PARTS)?.[0] ?? ''
  const openingTag = head.match(/<html\b[^>]*>/i)?.[0] ?? '<html>'
  const inHead = head.replace(/<!doctype[^>]*>|<\/?(?:html|head)\b[^>]*>/gi, '')
  return `<!doctype html>${openingTag}<head>${inHead}</head><body>${page.slice(head.length)}</body></html>`
}
