import { BulkActionsAction } from '#/library/list-actions/commonActions'

/** For the sheet of one document: acts on the list around it. */
export const ApplyBulkActions = () => <BulkActionsAction />
