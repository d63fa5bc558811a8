import { straightenQuotes } from '#/filters-compiler/parser'
import { cleanUpTagName } from '#/foundations/documents/tagNames'

/** The names of tags in the queries of saved views. */

/** A condition on one tag, its name in quotes or up to the next operator; or any other quoted text. */
const TAG_CONDITION_OR_TEXT =
  /([Tt]ag(?:__exact|__not)?:)(?:"([^"]*)"|((?:(?! (?:OR|or|AND|and|NOT|not))[^"()])+))|"[^"]*"/g

const getTagKey = (name: string) => cleanUpTagName(name).toLowerCase()

/** Where there is no new name, the condition stays as it is written. */
const replaceTagNames = (query: string, getNewName: (name: string) => string | undefined): string =>
  straightenQuotes(query).replace(
    TAG_CONDITION_OR_TEXT,
    (
      text: string,
      start: string | undefined,
      quotedName: string | undefined,
      unquotedName: string | undefined,
      index: number,
    ) => {
      const name = quotedName ?? unquotedName
      const newName = name === undefined ? undefined : getNewName(name)
      if (newName === undefined) {
        return query.slice(index, index + text.length)
      }
      const blanksAfter = unquotedName?.slice(unquotedName.trimEnd().length) ?? ''
      return `${start}"${cleanUpTagName(newName)}"${blanksAfter}`
    },
  )

export function renameTagInQuery(query: string, prevTagName: string, newTagName: string): string {
  const prevKey = getTagKey(prevTagName)
  return replaceTagNames(query, (name) =>
    prevKey && getTagKey(name) === prevKey ? newTagName : undefined,
  )
}

/** What renames the tags of other queries in the same way; none where more than names has changed. */
export function findRenaming(
  before: string,
  after: string,
): ((query: string) => string) | undefined {
  const [oldNames, newNames]: [string[], string[]] = [[], []]
  const takeNames = (query: string, names: string[]) =>
    replaceTagNames(query, (name) => {
      names.push(cleanUpTagName(name))
      return ''
    })
  if (takeNames(before, oldNames) !== takeNames(after, newNames)) {
    return undefined
  }
  const renamed = new Map(
    oldNames.flatMap((name, index) =>
      name === newNames[index] ? [] : [[getTagKey(name), newNames[index]]],
    ),
  )
  return (query) => replaceTagNames(query, (name) => renamed.get(getTagKey(name)))
}
