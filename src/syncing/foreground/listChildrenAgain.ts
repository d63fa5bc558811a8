import { groupBy, union } from 'lodash-es'
import type { DatabaseUpdateOptions } from '#/database/collection'
import { database } from '#/database/database'
import { Category } from '#/foundations/documents/documentEnums'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

const CHILDREN_PATH = /^\/documents\/([^/]+)\/children(\/|$)/

/**
 * An undo puts lists of children back by position, where a note or a highlight may stand by now that
 * was made since. Those that it has pushed out are listed again.
 */
export async function listChildrenAgain(
  undoPatch: JsonPatchOperation[],
  options: DatabaseUpdateOptions,
): Promise<void> {
  const parentIds = union(undoPatch.flatMap(({ path }) => CHILDREN_PATH.exec(path)?.[1] ?? []))
  if (parentIds.length === 0) {
    return
  }
  const { documents } = database.collections
  const children = await documents.find({
    selector: {
      parent: { $in: parentIds },
      category: { $in: [Category.Highlight, Category.Note] },
    },
  })
  const childrenByParent = groupBy(children, 'parent')
  const getChildIds = (id: string) => (childrenByParent[id] ?? []).map((child) => child.id)
  const incomplete = (await documents.findByIds(parentIds)).filter((parent) =>
    getChildIds(parent.id).some((id) => !parent.children?.includes(id)),
  )
  if (incomplete.length > 0) {
    await documents.findByIdsAndIncrementalModify(
      incomplete.map(({ id }) => id),
      (parent) => ({ ...parent, children: union(parent.children, getChildIds(parent.id)) }),
      options,
    )
  }
}
