const WIDEST_ICON = 40

/** A sign of a button, or a picture that stands for a word, as the emojis that a site has made itself. */
export function isIcon(picture: Element): boolean {
  const [, , ...drawn] =
    picture
      .getAttribute('viewBox')
      ?.trim()
      .split(/[\s,]+/) ?? []
  const named = ['width', 'height'].map((name) => picture.getAttribute(name) ?? '')
  const sizes = [named, drawn].map((it) => it.filter((size) => /^\d+(\.\d+)?(px)?$/.test(size)))
  const known = sizes.find((it) => it.length > 0) ?? []
  // Some sites write 0 where a picture is as wide as the text.
  return known.length > 0 && known.map(Number.parseFloat).every((it) => it > 0 && it < WIDEST_ICON)
}
