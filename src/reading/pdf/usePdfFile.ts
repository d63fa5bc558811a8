import { useEffect, useState } from 'react'
import { getFilePath, loadDocument } from '#/foundations/documents/documentFiles'
import { networkDetector } from '#/foundations/network/networkDetector'
import { getFileInfo, readPackagedFileAsText, readPackagedRange } from '#/platform/files'
import { logPdfFailure } from '#/reading/pdf/pdfEvents'

export interface PdfFile {
  path: string
  size: number
  /** The page that shows it. */
  html: string
}

export const ENGINE_FILE = 'pdf/engine.bin'

type Outcome = PdfFile | 'not-downloaded' | 'not-served' | 'empty'

/** Whoever leaves and comes back joins the download that is still running. */
const downloads = new Map<string, Promise<boolean>>()

async function fetchFile(parsedDocId: string): Promise<Outcome> {
  const download =
    downloads.get(parsedDocId) ??
    loadDocument(parsedDocId, '.pdf').finally(() => downloads.delete(parsedDocId))
  downloads.set(parsedDocId, download)
  const [isThere, html] = await Promise.all([
    download,
    readPackagedFileAsText('pdf/page.txt'),
    // A browser fetches all of it then, and has the fonts and decoders when the connection is gone.
    readPackagedRange(ENGINE_FILE, 0, 1),
  ])
  const path = getFilePath(parsedDocId, '.pdf')
  const { exists, size } = await getFileInfo(path)
  if (isThere) {
    return { path, size, html }
  }
  return exists ? 'empty' : 'not-served'
}

/** Null while it is on its way. `onBackOnline` is told when a failed download has a new chance. */
export function usePdfFile(parsedDocId: string, onBackOnline: () => void): Outcome | null {
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  useEffect(() => {
    fetchFile(parsedDocId).then(setOutcome, (error) => {
      logPdfFailure(error)
      setOutcome('not-downloaded')
    })
  }, [parsedDocId])
  useEffect(() => {
    if (outcome === 'not-downloaded') {
      networkDetector.on('online', onBackOnline)
      return () => void networkDetector.off('online', onBackOnline)
    }
  }, [outcome, onBackOnline])
  return outcome
}
