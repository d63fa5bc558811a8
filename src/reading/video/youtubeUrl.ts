const ID_AFTER_SEGMENT = /\/(?:shorts|live)\/([^/?]+)/
const ID_AFTER_MARKER = /^.*(?:youtu.be\/|v\/|u\/\w\/|embed\/|watch\?v=|watch\/\?v=|&v=)([^#&?/]*)/
const ID_LENGTH = 11

/** The video that an address leads to; null when it leads to none. */
export function getYoutubeIdFromUrl(url: string): string | null {
  if (!url.includes('youtube.com') && !url.includes('youtu.be')) {
    return null
  }
  const id = ID_AFTER_SEGMENT.exec(url)?.[1]
  if (id) {
    return id
  }
  const marked = ID_AFTER_MARKER.exec(url)?.[1]
  return marked?.length === ID_LENGTH ? marked : null
}
