/** Never true, but in words that a browser can join with others. */
export const FOR_DARK_PAGES = '(max-width: 0)'
const ALWAYS = '(min-width: 0)'

/**
 * Which version of a picture a page shows. The device may be dark where the page is light, and a dark page puts paper
 * under what is drawn for a light one.
 */
export const chooseForPaper = (media: string): string =>
  media
    .replace(/\(prefers-color-scheme:\s*dark\)/gi, FOR_DARK_PAGES)
    .replace(/\(prefers-color-scheme:\s*light\)/gi, ALWAYS)
