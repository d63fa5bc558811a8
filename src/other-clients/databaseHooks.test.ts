// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { useCountAll, useFindAllIds, useFindIds } from '#/other-clients/databaseHooks'

test('a screen sees how many documents there are, and their ids', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'a' }, { id: 'b', triage_status: 'later' })
  const inLater = { selector: { triage_status: 'later' } }
  // The ids are sorted since neither query asks for an order, and the comparison below is
  // sensitive to it.
  const { result } = renderHook(() => [
    useCountAll('documents')[0],
    useFindAllIds('documents')[0].toSorted(),
    useFindIds('documents', inLater)[0].toSorted(),
  ])
  // Database answers arrive after the first render, so the expectation is tried again until all
  // three hooks have caught up.
  await waitFor(() => expect(result.current).toEqual([2, ['a', 'b'], ['b']]))
  // Nothing rerenders the hooks by hand after this insert, so the new values can come only from
  // their live subscriptions.
  await library.addDocuments({ id: 'c', triage_status: 'later' })
  await waitFor(() => expect(result.current).toEqual([3, ['a', 'b', 'c'], ['b', 'c']]))
})
