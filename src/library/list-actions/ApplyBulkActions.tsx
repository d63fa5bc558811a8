import { useContext } from 'react'
import { BulkActionsAction } from '#/library/list-actions/commonActions'
import { RootNavigationContext } from '#/reading/opening/documentNavigation'

/** Search results are no list that bulk actions could go by. */
const ROUTES_WITHOUT_LIST = ['Search', 'DocumentSearchContainer']

/** For the sheet of one document: acts on the list around it. */
export function ApplyBulkActions() {
  const { getCurrentRoute } = useContext(RootNavigationContext)
  return ROUTES_WITHOUT_LIST.includes(getCurrentRoute?.()?.name ?? '') ? null : (
    <BulkActionsAction />
  )
}
