const POSTS = 'body, article, .hentry, .type-post'
const SUBJECT = /^(category|page|rootpage|tag)-/
/** By the author of a serial, and not their name. */
const NOTE = '.author-note-portlet, .author-note-portlet .author-note'

/**
 * Many sites write what a page is about among the classes that tell what its boxes are for: a post on the sharing of
 * quotes would pass for a quotation, or for buttons to share it.
 */
export function forgetSubjects(document: Document): void {
  for (const post of document.querySelectorAll(POSTS)) {
    for (const name of [...post.classList].filter((it) => SUBJECT.test(it))) {
      post.classList.remove(name)
    }
  }
  for (const note of document.querySelectorAll(NOTE)) {
    note.classList.remove('author-note', 'author-note-portlet')
  }
}
