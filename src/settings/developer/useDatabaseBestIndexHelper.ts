/*
 * Holds the state behind the index comparison: two editable queries, a run count, the documents to
 * test on, and the progress and outcome. The documents load once on mount, and computing refuses
 * to start without them or without both queries. The optimizer then runs on that in-memory copy
 * while a timer keeps the status moving.
 */
import { useEffect, useState } from 'react'
import { database } from '#/database/database'
import { databaseLogger } from '#/database/databaseLogger'
import type { BestIndexes } from '#/database/optimizer/findBestIndexes'
import { createError } from '#/foundations/errors'
import type { MangoQuery } from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'

const toText = (value: unknown): string => JSON.stringify(value, null, 2)

/** The field keeps what is being typed; the query is the last text that could be read. */
function useQueryField(location: string) {
  const [query, setQuery] = useState<MangoQuery | undefined>({
    selector: {
      category: { $not: { $in: ['highlight', 'note'] } },
      triage_status: { $eq: location },
    },
    sort: [{ title: 'desc' }],
  })
  const [text, setText] = useState(() => toText(query))
  const onChangeText = (typed: string) => {
    setText(typed)
    try {
      // An emptied field clears the query, which makes computing refuse. Unreadable text throws
      // before the query is set, so the last good one stays in force.
      setQuery(typed.trim() ? JSON.parse(typed) : undefined)
    } catch {
      // Half typed.
    }
  }
  // On blur the text is rewritten from the query, so the field shows what would really run:
  // half-typed changes vanish and the rest is indented afresh.
  return {
    query,
    field: { value: text, onChangeText, onBlur: () => setText(query ? toText(query) : '') },
  }
}

export function useDatabaseBestIndexHelper() {
  const [allDocuments, setAllDocuments] = useState<object[]>([])
  const first = useQueryField('later')
  const second = useQueryField('archive')
  const [runsText, setRunsText] = useState('1')
  const [status, setStatus] = useState('ready for input')
  const [result, setResult] = useState<BestIndexes>()

  // Plain JSON objects are kept instead of live documents, so later changes in the database do not
  // reach the test data until the screen is opened again.
  useEffect(() => {
    void database
      .getInstance()
      .collections['documents']!.find()
      .exec()
      .then((documents) => setAllDocuments(documents.map((doc) => doc.toJSON())))
  }, [])

  const computeBestIndexes = async () => {
    // These checks come before the status changes, so a refused start leaves the earlier status
    // and result alone.
    if (!allDocuments.length) {
      return showAlert('!allDocuments.length')
    }
    if (!first.query || !second.query) {
      return showAlert(first.query ? '!secondQuery' : '!firstQuery')
    }
    setStatus('computing')
    let seconds = 0
    // Overwrites the status each second with 'computing (1)', 'computing (2)' and so on.
    const counter = setInterval(() => setStatus(`computing (${++seconds})`), 1000)
    try {
      // Loads the optimizer when it is first needed. Being inside the try, a failed load is
      // reported like a failed computation.
      const { findBestIndexes } = await import('#/database/optimizer/findBestIndexes')
      // The run count is at least 1: 'abc' and '0' fall back to 1, '-3' is raised to 1, and '2.7'
      // is read as 2. If the computation throws, the previous result remains.
      setResult(
        await findBestIndexes({
          runs: Math.max(Number.parseInt(runsText, 10) || 1, 1),
          queries: { firstQuery: first.query, secondQuery: second.query },
          testData: allDocuments,
        }),
      )
      setStatus('done')
    } catch (error) {
      const { message } = createError(error)
      setStatus('error')
      databaseLogger.error('Getting best indexes failed', { error: message })
      showAlert(`Error while getting best indexes; ${message.slice(0, 200)}`)
    } finally {
      // Must happen on success and failure alike, or the next tick would replace 'done' or 'error'
      // with a count.
      clearInterval(counter)
    }
  }

  return {
    allDocuments,
    firstQueryField: first.field,
    secondQueryField: second.field,
    runsField: { value: runsText, onChangeText: setRunsText },
    status,
    resultText: toText(result ?? {}),
    computeBestIndexes,
  }
}
