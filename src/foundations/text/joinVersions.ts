import { takeWhile, uniq } from 'lodash-es'

export const NOTE_SEPARATOR = '\n\n---\n\n'

/** What several devices have made of one note. The lines that they began with stand once. */
export const joinVersions = (texts: string[]): string =>
  uniq(texts.filter(Boolean)).reduce((joined, text) => {
    const [before, lines] = [joined.split('\n'), text.split('\n')]
    const known = takeWhile(lines, (line, index) => line === before[index]).length
    const rest = lines.slice(known).join('\n').trim()
    if (!joined || known === before.length) {
      return text
    }
    return rest ? joined + NOTE_SEPARATOR + rest : joined
  }, '')
