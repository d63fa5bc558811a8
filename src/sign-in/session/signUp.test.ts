/*
 * Sends a sign-up form through a stubbed global `fetch` and checks both what comes back and what
 * was sent. The cases differ only in the server's answer, from a session to a connection that
 * fails.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { buildSettings } from '#/foundations/build/buildSettings'
import { submitSignupForm } from '#/sign-in/session/signUp'

buildSettings.SERVER_BASE_URL = 'https://corvalen.example'
afterEach(() => vi.unstubAllGlobals())

/**
 * The values hold characters with a meaning in a form body: unescaped, `&` would split a field and
 * `+` would be read back as a space.
 */
const form = { first_name: 'Ada & Bo', email: 'ada+1@ombrel.example', password1: 'a=b&c' }
const unexpected = { errors: { general: ['Unexpected error, please try again.'] } }

test.each([
  ['a session', () => Response.json({ sessionid: 'abc' }), { sessionid: 'abc' }],
  [
    'messages about fields',
    () => Response.json({ email: ['Taken'] }, { status: 400 }),
    { errors: { email: ['Taken'] } },
  ],
  ['a page instead of messages', () => new Response('<h1>Oops', { status: 502 }), unexpected],
  ['success without a session', () => Response.json({}), unexpected],
  ['no answer', () => Promise.reject(new TypeError('Failed to fetch')), unexpected],
])('%s', async (_name, answer, result) => {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => answer())
  vi.stubGlobal('fetch', fetch)
  expect(await submitSignupForm(form)).toEqual(result)
  const body = new URLSearchParams(String(fetch.mock.calls[0]![1].body))
  expect(Object.fromEntries(body)).toEqual(form)
})
