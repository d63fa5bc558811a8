import type { Document } from '#/foundations/documentTypes'
import { globalState } from '#/store/globalState'

/** Whether the document has the bars and menus made for books. */
export const useIsLongFormViewEnabledOnDocument = (
  doc: Pick<Document, 'category'> | null,
): boolean =>
  globalState(({ client }) =>
    Boolean(
      doc && client.ombrelSettings.mobile.longFormInterfaceOnByDefaultList?.includes(doc.category),
    ),
  )
