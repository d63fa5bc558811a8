import type { Document } from '#/foundations/documents/documentTypes'
import { globalState } from '#/store/state/globalState'

/** Whether the document has the bars and menus made for books. */
export const useIsLongFormViewEnabledOnDocument = (
  doc: Pick<Document, 'category'> | null,
): boolean =>
  globalState(({ client }) =>
    Boolean(
      doc && client.ombrelSettings.mobile.longFormInterfaceOnByDefaultList?.includes(doc.category),
    ),
  )
