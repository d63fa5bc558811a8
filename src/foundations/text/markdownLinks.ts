/** For patterns. An address may have brackets itself, as in "/wiki/Mole_(unit)". */
const ADDRESS = '\\((?:[^()\\s]|\\([^()\\s]*\\))*\\)'
const ADDRESS_WITH_TITLE = ADDRESS.replaceAll('\\s', '')

export const LINK_END = `\\]${ADDRESS}`
export const PICTURE = `!\\[[^\\]]*\\]${ADDRESS_WITH_TITLE}`
