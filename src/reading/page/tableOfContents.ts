import { useEffect, useState } from 'react'
import { useIsChunkingEnabledForDoc } from '#/documents/chunks'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import type { TableOfContentsEntry } from '#/store/state/stateTree'
import { updatePropertyInState } from '#/store/state/updateState'

/** The headings of the open document, kept where the sidebar and the bars read them. */

const SILENT = { isUndoable: false, shouldCreateUserEvent: false }
const UNKNOWN: StateUpdateOptionsWithoutEventName = { userInteraction: 'unknown' }

export async function setMobileTableOfContents(
  entries: TableOfContentsEntry[],
  options = UNKNOWN,
): Promise<void> {
  await updatePropertyInState('mobileDocumentTableOfContents', entries, {
    ...options,
    ...SILENT,
    eventName: 'mobile-document-table-of-contents-updated',
  })
}

export async function setMobileActiveTableOfContentsHeadingId(
  id: string | undefined,
  options = UNKNOWN,
): Promise<void> {
  await updatePropertyInState('mobileActiveTableOfContentsHeadingId', id, {
    ...options,
    ...SILENT,
    eventName: 'mobile-document-table-of-contents-active-item-updated',
  })
}

/** A book names its chapters itself: by file when it is shown in chunks, else by element. */
export function getEpubTableOfContents(
  doc: Document | null,
  isChunked: boolean,
): TableOfContentsEntry[] | undefined {
  if (doc?.category !== Category.EPUB) {
    return undefined
  }
  return doc.source_specific_data?.epub?.toc?.map(({ title, level, href, id }) => ({
    headingDisplay: title,
    headingLevel: level,
    id: (isChunked ? href : id) ?? '',
  }))
}

export function useTableOfContentsManager(doc: Document | null): void {
  const docId = doc?.id
  const [pageHeadings, setPageHeadings] = useState<TableOfContentsEntry[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): another document has other headings
  useEffect(() => {
    void setMobileTableOfContents([])
    void setMobileActiveTableOfContentsHeadingId(undefined)
    setPageHeadings([])
  }, [docId])

  useContentFrameEventListener('toc_current_heading', ({ headingId }) => {
    void setMobileActiveTableOfContentsHeadingId(headingId)
  })
  useContentFrameEventListener(
    'table_of_contents',
    ({ tableOfContentsData }) => setPageHeadings(tableOfContentsData),
    { evenWhenInactive: true },
  )

  // Not known until the book's content has come.
  const isChunked = useIsChunkingEnabledForDoc(doc)
  const toc = doc?.source_specific_data?.epub?.toc
  // biome-ignore lint/correctness/useExhaustiveDependencies: the record changes with every place read, its contents hardly ever
  useEffect(() => {
    const chapters = isChunked === undefined ? undefined : getEpubTableOfContents(doc, isChunked)
    void setMobileTableOfContents(chapters ?? pageHeadings)
  }, [docId, toc, isChunked, pageHeadings])
}
