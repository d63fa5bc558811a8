/*
 * Checks the message and reason after reading an answer; a Response built by hand has an empty
 * url, hence the gap after "for".
 */
import { expect, test } from 'vitest'
import { HttpError } from '#/foundations/network/httpError'

test.each([
  ['{"reason":"Taken"}', '409 for  Reason: Taken', 'Taken'],
  ['{}', '409 for ', undefined],
  ['<html>', '409 for ', ''],
])('the answer %s', async (body, message, reason) => {
  const error = new HttpError(new Response(body, { status: 409 }))
  await error.getReasonFromJson()
  expect(error).toMatchObject({ name: 'HttpError', message, reason })
})
