import type { Context } from 'hono'

/** Which bytes a player asks for; it may leave the end open. Some phones play nothing that they can't ask for so. */
export function findRange(c: Context, size: number) {
  const [range, from, to] = c.req.header('range')?.match(/^bytes=(\d*)-(\d*)$/) ?? []
  const start = from ? Number(from) : to ? Math.max(0, size - Number(to)) : 0
  const end = from && to ? Math.min(Number(to) + 1, size) : size
  const isEmpty = start >= end
  return {
    start,
    end,
    isEmpty,
    hasEnd: Boolean(from && to),
    status: range ? (isEmpty ? 416 : 206) : 200,
    headers: {
      'accept-ranges': 'bytes',
      ...(range && { 'content-range': `bytes ${isEmpty ? '*' : `${start}-${end - 1}`}/${size}` }),
    },
  } as const
}
