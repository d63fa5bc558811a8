import type { DocumentListRouteParams } from '#/ui/routes'

/** A stack has at most one screen of a view, or of an unsaved query. */
export const getListScreenId = ({ params }: { params?: DocumentListRouteParams }) =>
  params?.filteredViewId ?? params?.filterQuery
