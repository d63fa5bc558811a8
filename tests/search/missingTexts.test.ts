/*
 * Checks that the texts of documents reach the phone for searching even when their downloads fail
 * or the page is slow to arrive. A small site serves pages made for this, and faults ordered from
 * the server break the connection. The tests share one phone and go in order: the first starts
 * without any texts and ends with the index filled, and the later ones add a page each and look
 * for it.
 */
import { setTimeout } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveSite } from '../../server/testSite'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { closeText, openText } from '../reading/byFinger'

const CONTENTS = '/ombrel/api/documents/content'
const FIELD = 'Search your Library'
const NOTICE = /^Search results may not include all matches until Ombrel finishes indexing/

/** Needs so many seconds for the page of that name. */
const site = await serveSite(async (request, response) => {
  // The address "/quillwort/6" gives the name "quillwort" and a wait of 6000 milliseconds.
  const [, name, seconds] = request.url!.split('/')
  await setTimeout(Number(seconds) * 1000)
  // The word comes late: the summary has the beginning.
  const text = '<p>Nobody had ever put so few words into so many sentences about harbours.</p>'
  response.end(
    `<title>Page of ${name}</title><article>${text.repeat(9)}<p>There is the word ${name}.</p></article>`,
  )
})

let server: RunningServer
let phone: Phone

beforeAll(async () => {
  server = await serveApp()
  // Ordered before the phone opens, so that no text can slip through beforehand.
  server.controls.orderFault({ path: CONTENTS, dropConnection: 'during', times: 'always' })
  phone = await openAsPhone(server)
})
afterAll(site.close)

/** A search made now has them as soon as their text is indexed. */
const finds = async (words: string) => {
  // Emptying the field first makes the same words count as a new search.
  await phone.page.getByPlaceholder(FIELD).fill('')
  await phone.page.getByPlaceholder(FIELD).fill(words)
  await phone.page.getByText(`Results for "${words}"`).waitFor({ timeout: 60_000 })
}

test('the texts of a library come after all when the connection broke, and a search says that they are missing', async () => {
  await phone.tap('Search')
  await phone.type(FIELD, 'fjord microphone')
  await phone.sees(NOTICE)
  // The notice alone could mean that nothing was tried yet. This waits until the app has asked and
  // lost its answer.
  const isListAskedFor = () => server.controls.requests().some(({ path }) => path === CONTENTS)
  await expect.poll(isListAskedFor, { timeout: 60_000 }).toBe(true)
  await phone.sees(NOTICE)

  // Nothing is reloaded or tapped after this: the app has to try again by itself.
  server.controls.clearFaults()
  await phone.page.getByText('Results for "fjord microphone"').waitFor({ timeout: 60_000 })
  await phone.seesNo(NOTICE)
})

test.each([
  ['that the server needs a while for', 'quillwort', 6, 0],
  ['whose first answers are lost', 'spindrift', 0, 2],
])(
  'a page %s can be found and read offline, though nobody looked at its row',
  async (_, word, seconds, lostAnswers) => {
    // Only the first two matching requests fail here, and a third one gets through.
    if (lostAnswers > 0) {
      server.controls.orderFault({
        path: CONTENTS,
        containing: 'filter',
        dropConnection: 'during',
        times: lostAnswers,
      })
    }
    // Adds the page past the phone, which learns of it when it is left and returned to.
    await fetch(`${server.address}/ombrel/api/add/`, {
      method: 'POST',
      headers: { MOBILESESSION: server.controls.signIn(server.account.email) },
      body: JSON.stringify({ url: `${site.address}/${word}/${seconds}` }),
    })
    await phone.leaveAndReturn()
    await finds(`the word ${word}`)

    // Goes offline before the text is opened, so whatever appears must already have been stored.
    await phone.page.context().setOffline(true)
    await openText(phone, phone.page.getByRole('article', { name: RegExp(word) }))
    await phone.page
      .frameLocator('[data-testid=readingPage] iframe')
      .getByText(`the word ${word}`)
      .waitFor()
    await closeText(phone)
    // The phone is shared, so the next case needs its connection back.
    await phone.page.context().setOffline(false)
  },
)
