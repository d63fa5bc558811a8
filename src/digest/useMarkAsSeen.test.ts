// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useMarkAsSeen } from '#/digest/useMarkAsSeen'
import { markDocumentAsFirstOpened } from '#/documents/documentActions'

vi.mock('#/documents/documentActions', () => ({ markDocumentAsFirstOpened: vi.fn() }))

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('what was shown or paged past is seen, not what came in above it', () => {
  vi.useFakeTimers()
  const list = (ids: string) => [...ids].map((id) => ({ id }))
  const { result, rerender } = renderHook(useMarkAsSeen, { initialProps: list('') })
  const seen = new Set<string>()
  vi.mocked(markDocumentAsFirstOpened).mockImplementation(async (id) => void seen.add(id))
  const restOn = (page: number) => {
    result.current(page)
    vi.runAllTimers()
    return [...seen].join('')
  }
  rerender(list('abcdefg'))
  rerender(list('1abcdefg'))
  expect(restOn(1)).toBe('a')
  expect(restOn(4)).toBe('abcd')
  rerender(list('21abcdefg'))
  expect(restOn(6)).toBe('abcde')
  // The card on the screen is deleted elsewhere, and the next one takes its place.
  rerender(list('21abcdfg'))
  expect(restOn(7)).toBe('abcdefg')
  expect(restOn(1)).toBe('abcdefg1')
})
