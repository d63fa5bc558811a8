import type { GlobalTag } from '#/foundations/documents/documentTypes'

/** The new name is that of another tag. */
export function needsToMergeTags({
  globalTagsObject,
  prevTagName,
  newTagName,
}: {
  globalTagsObject: Record<string, GlobalTag>
  prevTagName: string
  newTagName: string
}): boolean {
  const newId = newTagName.toLowerCase()
  return Object.hasOwn(globalTagsObject, newId) && prevTagName.toLowerCase() !== newId
}
