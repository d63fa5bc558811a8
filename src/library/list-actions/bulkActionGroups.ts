/*
 * Names the groups of documents that a bulk action can cover, for display and as plain words.
 */
import { BulkActionType } from '#/foundations/screenEnums'

export const groupTitleByBulkType: Record<BulkActionType, string> = {
  [BulkActionType.AllDocs]: 'All Documents in List',
  [BulkActionType.AboveFocusedDoc]: 'Above Focused Document',
  [BulkActionType.BelowFocusedDoc]: 'Below Focused Document',
}

/**
 * A missing type counts as all documents: both undefined and null end in 'all'.
 */
export function aboveBelowOrAll(bulkType?: BulkActionType | null): 'above' | 'below' | 'all' {
  if (bulkType === BulkActionType.AboveFocusedDoc) {
    return 'above'
  }
  return bulkType === BulkActionType.BelowFocusedDoc ? 'below' : 'all'
}
