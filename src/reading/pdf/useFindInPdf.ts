/*
 * Holds the state of a search in the PDF page: queries go out through the gate, and results come
 * back as events that replace the whole state.
 */
import { useEffect, useState } from 'react'
import type { AppSidePdfGate, Matches } from '#/pdf-frame/messages'
import type { Search } from '#/reading/panels/find/occurrences'
import { logPdfFailure, usePdfEvent } from '#/reading/pdf/pdfEvents'

export function useFindInPdf(gate: AppSidePdfGate): Search {
  const [matches, setMatches] = useState<Matches>({ count: 0, index: 0, isExhaustive: true })
  usePdfEvent(gate, 'matches-changed', setMatches)
  useEffect(() => () => void gate.methods.endFinding().catch(logPdfFailure), [gate])
  return {
    ...matches,
    isSearching: !matches.isExhaustive,
    start(query) {
      // Clears the old counts at once; isSearching then holds until an event reports an exhaustive
      // result.
      setMatches({ count: 0, index: 0, isExhaustive: false })
      gate.methods.find(query).catch(logPdfFailure)
    },
    step: (step) => void gate.methods.findAgain(step).catch(logPdfFailure),
  }
}
