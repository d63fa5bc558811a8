const ICON = 'img.kg-bookmark-icon, .notion-bookmark-link-icon img'
const SITE = '.kg-bookmark-author + .kg-bookmark-publisher'

/** Newsletters show what they link to as cards, whose sheet alone makes the icon small and parts the names below. */
export function tidyLinkCards(content: ParentNode): void {
  for (const icon of content.querySelectorAll(ICON)) {
    icon.setAttribute('width', '20')
    icon.setAttribute('height', '20')
  }
  for (const site of content.querySelectorAll(SITE)) {
    site.before(' • ')
  }
}
