/*
 * Runs a small HTTP server that answers like a chat-completions API, keeps what each request asked
 * and hands the caller one `test` object once it listens. The handler reads `test.answer` anew for
 * every request, so a test can put its own function there at any time.
 */
import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { afterAll } from 'vitest'

interface Question {
  path?: string
  authorization?: string
  model: string
  system?: string
  prompt: string
}

/** A chat-completions endpoint on this machine, for the tests of one file. */
export async function provideTestModel() {
  const http = createServer(async (request, response) => {
    const { model, messages } = (await json(request)) as {
      model: string
      messages: { role: string; content: string }[]
    }
    const said = (role: string) => messages.find((message) => message.role === role)?.content
    const { url: path, headers } = request
    const prompt = said('user')!
    test.questions.push({
      path,
      authorization: headers.authorization,
      model,
      system: said('system'),
      prompt,
    })
    const content = await test.answer(prompt, response)
    // An `answer` may have sent a response of its own or cut the connection; nothing more is
    // written then.
    if (!response.headersSent && !response.destroyed) {
      response.end(JSON.stringify({ choices: [{ message: { role: 'assistant', content } }] }))
    }
  })
  afterAll(() => {
    http.close()
    http.closeAllConnections()
  })
  // Port 0 lets the system pick a free port, which can be read only after `listening`.
  await once(http.listen(0, '127.0.0.1'), 'listening')
  const test = {
    settings: {
      url: `http://127.0.0.1:${(http.address() as AddressInfo).port}/v1`,
      model: 'small',
      key: 'key-of-the-test',
    },
    questions: [] as Question[],
    answer: (_prompt: string, _response: ServerResponse): unknown => 'An answer.',
  }
  return test
}
