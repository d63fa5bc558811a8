const FEED_PROTOCOLS = ['http:', 'https:', 'feed:']

const LABEL = '[a-z\\d]+(?:-+[a-z\\d]+)*'
/** Every part ends at a sign that can't stand inside it, so that long texts are judged at once. */
const FEED_ADDRESS = new RegExp(
  [
    '^(?:(?:https?|feed)://)?',
    `(?:(?:${LABEL}\\.)+[a-z]{2,}|(?:\\d{1,3}\\.){3}\\d{1,3})`,
    '(?::\\d+)?',
    '(?:/[-a-z\\d%_.:,~+@]*)*',
    '(?:\\?[;&a-z\\d%_.~+=-]*)?',
    '(?:#[-a-z\\d_]*)?$',
  ].join(''),
  'i',
)

export const isValidUsingUrlConstructor = (text: string): boolean =>
  URL.canParse(text) && FEED_PROTOCOLS.includes(new URL(text).protocol)

/** Whether a text can be the address of a feed; the protocol may be missing. */
export const isValidRssUrl = (text: string): boolean =>
  isValidUsingUrlConstructor(text) || FEED_ADDRESS.test(text)
