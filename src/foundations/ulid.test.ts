import { afterEach, expect, test, vi } from 'vitest'
import { ulid } from '#/foundations/ulid'

afterEach(() => void vi.useRealTimers())

test('ids stay random long after the first bytes are used up', () => {
  vi.useFakeTimers()
  const ids = Array.from({ length: 500 }, () => {
    vi.advanceTimersByTime(1)
    return ulid()
  })
  expect(ids.filter((id) => !/^[0-9A-Z]{26}$/.test(id))).toEqual([])
  expect(new Set(ids.map((id) => id.slice(10))).size).toBe(ids.length)
})
