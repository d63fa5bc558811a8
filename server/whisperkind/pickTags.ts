import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { automaticPrompt } from './automaticPrompt'
import { getPromptValues } from './promptValues'
import { runPrompt } from './runPrompt'
import { wordsOf } from './textFilters'

const MOST_TAGS = 3
/** A model that answers in sentences has named no tag. */
const MOST_WORDS = 4
const LONGEST_TAG = 60

/** Tags that the document doesn't have yet. Without a model: those of `known` that its text names. */
export async function pickTags(
  server: ServerContext,
  library: Library,
  document: Document,
  known: string[],
): Promise<string[]> {
  const values = await getPromptValues(server, library, document)
  let names: string[]
  if (server.languageModel) {
    const prompt = automaticPrompt(library, 'TAG_DOCUMENT')
    const { answer } = await runPrompt(server.languageModel, prompt, { ...values, tags: known })
    const findKnown = (name: string) =>
      known.find((tag) => tag.toLowerCase() === name.trim().toLowerCase())
    const whole = findKnown(answer)
    names = whole ? [whole] : readTags(answer).map((name) => findKnown(name) ?? name)
  } else {
    const spaced = (text: string) => ` ${wordsOf(text).join(' ')} `
    const text = spaced(`${values.document.title} ${values.document.content}`)
    names = known.filter((tag) => text.includes(spaced(tag)))
  }
  const byKey = new Map(names.map((name) => [name.toLowerCase(), name]))
  return [...byKey]
    .filter(([key]) => !Object.hasOwn(document.tags ?? {}, key))
    .map(([, name]) => name)
    .slice(0, MOST_TAGS)
}

/** Models make lists in many ways; and apps refuse quotes, brackets and backslashes in a tag. */
const readTags = (answer: string): string[] =>
  answer
    .replace(/^\s*```\w*/, '')
    .replace(/^[^\n,，、،]*[:：]/, '')
    .split(/[,;|\n，、；،؛]|\s(?=#)/)
    .map((name) =>
      name.replace(/["“”„«»[\]\\*`]|^\s*(?:[-•#]|\d+[.)]|and\s)|[.。]\s*$/g, '').trim(),
    )
    .filter(
      (name) =>
        name &&
        !/^none$/i.test(name) &&
        name.length <= LONGEST_TAG &&
        name.split(' ').length <= MOST_WORDS,
    )
