export interface SearchMatchRun {
  text: string
  isMatch: boolean
}

const ELEMENT = /<(\w+)[^>]*>(.*?)<\/\1>/gs

/** Matched words stand in "mark" elements; any other element is reported and left out. */
export function parseSearchMatch(
  snippet: string,
  reportStrayElement: (position: number) => void,
): SearchMatchRun[] {
  const runs: SearchMatchRun[] = []
  const add = (text: string, isMatch: boolean) => {
    if (text) {
      runs.push({ text, isMatch })
    }
  }
  let end = 0
  for (const { 0: element, 1: name, 2: text = '', index } of snippet.matchAll(ELEMENT)) {
    add(snippet.slice(end, index), false)
    if (name === 'mark') {
      add(text, true)
    } else {
      reportStrayElement(runs.length)
    }
    end = index + element.length
  }
  add(snippet.slice(end), false)
  return runs
}
