import { union } from 'lodash-es'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanUpTagName } from '#/foundations/documents/tagNames'
import { FuseSearch, holdsTyped } from '#/foundations/text/text'

type TagOption = Pick<GlobalTag, 'id' | 'name' | 'totalCount'>

interface TagChoiceOptions {
  accountTags: TagOption[]
  /** As typed. */
  filterText: string
  /** Names by id of the tags that stay at the top however they are toggled. */
  topTags: ReadonlyMap<string, string>
  /** Newest first. */
  tagNamesUsedRecently: string[]
}

export interface TagChoice {
  tags: TagOption[]
  /** The typed text can become a tag. */
  offersNewTag: boolean
}

/** The tags that a tag picker lists, in their order. */
export function getTagChoice({
  accountTags,
  filterText,
  topTags,
  tagNamesUsedRecently,
}: TagChoiceOptions): TagChoice {
  const filter = cleanUpTagName(filterText)
  const allTags = [...accountTags, ...getUncounted(topTags, accountTags)]
  const matches = union(
    FuseSearch(allTags, filter, ['name']),
    allTags.filter(({ name }) => holdsTyped(name, filter)),
  )
  const tags = matches.sort(
    (tagA, tagB) =>
      Number(topTags.has(tagB.id)) - Number(topTags.has(tagA.id)) ||
      compareTagsForSort({ tagA, tagB, tagNamesUsedRecently }),
  )
  const isTaken = tags.some(
    ({ name }) => cleanUpTagName(name).toLowerCase() === filter.toLowerCase(),
  )
  return { tags, offersNewTag: filterText !== '' && !isTaken }
}

/** The account learns a moment later of a tag that is new, and forgets one that nothing carries. */
function getUncounted(tags: ReadonlyMap<string, string>, accountTags: TagOption[]): TagOption[] {
  const countedIds = new Set(accountTags.map(({ id }) => id))
  return [...tags]
    .filter(([id]) => !countedIds.has(id))
    .map(([id, name]) => ({ id, name, totalCount: 0 }))
}

/** Recently used names first, then by how many documents carry the tag. */
export function compareTagsForSort({
  tagA,
  tagB,
  tagNamesUsedRecently,
}: {
  tagA: TagOption
  tagB: TagOption
  tagNamesUsedRecently: string[]
}): number {
  const placeOf = (name: string) => {
    const index = tagNamesUsedRecently.indexOf(name)
    return index < 0 ? tagNamesUsedRecently.length : index
  }
  return (
    placeOf(tagA.name) - placeOf(tagB.name) ||
    tagB.totalCount - tagA.totalCount ||
    tagA.name.localeCompare(tagB.name)
  )
}
