/*
 * Drives the app in a browser page as a person with a phone would, and checks what becomes of
 * links, files, feeds and filtered views when requests fail, the app ends midway or the person
 * gives up. Each test asks for a server of its own and orders faults on it before the tap whose
 * request is to meet them. Where the app has to end, `startAgain` moves the same browser context
 * to a new page, so the next start has to go by what was stored.
 */
import { expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { Finger } from '../finger'
import { openAsPhone, Phone } from '../openAsPhone'

test('saves a link, and deletes what stands above a document', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  await phone.tap('Add document')
  await phone.type('Add link', 'nonsense')
  await phone.tap('Add')
  await phone.glimpses(/Please, enter a valid URL/)
  await phone.type('Add link', `${server.address}/samples/articles/on-keeping-a-commonplace-book`)
  // The order holds for one request. The Add after it fails, and the next one, with nothing typed
  // in between, saves the article, so the field must have kept the address.
  server.controls.orderFault({ path: '/ombrel/api/add/', status: 500 })
  await phone.tap('Add')
  await phone.glimpses(/Failed to save document/)
  await phone.tap('Add document')
  await phone.tap('Add')
  const saved = phone.page.getByRole('article', { name: 'On Keeping a Commonplace Book' })
  await phone.sees(saved)

  // The saved article stands above this one. The action takes it and one other, which makes the 2
  // in the message, and leaves the document whose menu was used.
  const maps = phone.page.getByRole('article', { name: 'How Maps Learned' })
  await phone.tap(maps.getByRole('button').last())
  await phone.tap('Bulk actions')
  await phone.tap('Delete above documents')
  await phone.tap('OK')
  await phone.glimpses('2 Documents deleted')
  await phone.sees(maps)
  await phone.seesNo(saved)
})

/** The system ends the app, and the person opens it again. */
async function startAgain({ page }: Phone): Promise<Phone> {
  // The same context means the same cookies and storage; a new context would start with nothing to
  // resume.
  const next = await page.context().newPage()
  const address = page.url()
  await page.close()
  // Not sooner: the first one would go on where it was.
  await next.context().setOffline(false)
  await next.goto(address)
  return new Phone(next, await Finger.on(next))
}

test('a file that was on its way as the app ended is named at the next start, or becomes a document if the server has it', async () => {
  const server = await serveApp()
  // Returns while the upload is stuck at `slowPath`: the request has left the page, and its answer
  // is held back for 20 seconds, time enough for the caller to end the app.
  const upload = async (phone: Phone, name: string, slowPath: string) => {
    server.controls.orderFault({ path: slowPath, delayMs: 20_000, dropConnection: 'before' })
    await phone.tap('Library')
    await phone.tap('Add document')
    // Both waits begin before the tap and are awaited after it, since an event that fires before
    // anyone listens is missed.
    const choosing = phone.page.waitForEvent('filechooser')
    const asking = phone.page.waitForRequest(`**${slowPath}*`)
    await phone.tap('Upload a file')
    const buffer = Buffer.from(await (await fetch(`${server.address}/samples/report.pdf`)).bytes())
    await (await choosing).setFiles({ name, mimeType: 'application/pdf', buffer })
    await asking
  }
  const first = await openAsPhone(server)
  await upload(first, 'lost.pdf', '/ombrel/api/sign_s3')
  const second = await startAgain(first)
  await second.glimpses('Oops! Failed to upload file lost.pdf')

  await upload(second, 'held.pdf', '/ombrel/upload_files/')
  const third = await startAgain(second)
  await third.glimpses('Upload successful')
  const { documents } = await new TestClient(server).pull()
  const uploads = Object.values(documents).filter(({ source }) => source === 'Ombrel upload')
  // One document from two uploads: `lost.pdf` left none, and taking up `held.pdf` again did not
  // make a second.
  expect(uploads).toHaveLength(1)
  const fourth = await startAgain(third)
  // `count()` does not wait, so the app must be on screen first; an empty page would also hold no
  // word of an upload. Zero then means that the earlier outcome is not told twice.
  await fourth.sees('Library')
  expect(await fourth.page.getByText(/upload/i).count()).toBe(0)
})

test('a link that was on its way as the app ended is saved at the next start, or waits in the field', async () => {
  const server = await serveApp()
  const first = await openAsPhone(server)
  const link = `${server.address}/samples/articles/on-keeping-a-commonplace-book`
  const saved = (phone: Phone) =>
    phone.page.getByRole('article', { name: 'On Keeping a Commonplace Book' })
  const add = async (phone: Phone, url: string) => {
    await phone.tap('Library')
    await phone.tap('Add document')
    await phone.type('Add link', url)
    const request = phone.page.waitForRequest('**/ombrel/api/add/')
    await phone.tap('Add')
    await request
  }
  const silence = { path: '/ombrel/api/add/', delayMs: 20_000, dropConnection: 'before' } as const
  server.controls.orderFault(silence)
  await add(first, link)
  await first.page.reload()
  await first.sees(saved(first))

  server.controls.orderFault(silence)
  // The query makes this a different address with the same article behind it, so success shows as
  // a second row of the same title.
  await add(first, `${link}?closed`)
  const second = await startAgain(first)
  await expect.poll(() => saved(second).count()).toBe(2)

  server.controls.orderFault(silence)
  // Faults on one path are met in the order given: the first holds the request that the closing
  // page leaves behind, the second refuses the one sent at the next start.
  server.controls.orderFault({ path: '/ombrel/api/add/', status: 400 })
  await add(second, `${link}?again`)
  const third = await startAgain(second)
  await third.glimpses(/Failed to save document/)
  const fourth = await startAgain(third)
  await fourth.tap('Library')
  await fourth.tap('Add document')
  const waiting = () => fourth.find('Add link').inputValue()
  expect(await waiting()).toBe(`${link}?again`)
  // Saving another link must not use up the one that waits: the field offers it again afterwards.
  await fourth.type('Add link', `${link}?other`)
  await fourth.tap('Add')
  await fourth.glimpses('Document saved.')
  await fourth.tap('Add document')
  expect(await waiting()).toBe(`${link}?again`)
  await fourth.tap('Add')
  // Four rows: the plain link, `?closed`, `?other` and, last, `?again`.
  await expect.poll(() => saved(fourth).count()).toBe(4)
})

test('a link that failed waits until it is saved or given up', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const { page } = phone
  const link = `${server.address}/samples/articles/on-keeping-a-commonplace-book`
  const saved = page.getByRole('article', { name: 'On Keeping a Commonplace Book' })
  const waiting = () => phone.find('Add link').inputValue()
  const addInVain = async (url: string, fault: { status: 400 } | { dropConnection: 'during' }) => {
    server.controls.orderFault({ path: '/ombrel/api/add/', ...fault })
    await phone.type('Add link', url)
    await phone.tap('Add')
    await phone.glimpses(/Failed to save document/)
    // The message has to be gone before the next call, or that call could take the old one for its
    // own.
    await phone.seesNo(/Failed to save document/)
  }
  await phone.tap('Add document')
  await addInVain(`${link}?waiting`, { status: 400 })

  await phone.tap('Add document')
  const choosing = page.waitForEvent('filechooser')
  await phone.tap('Upload a file')
  await choosing
  await phone.tap('Cancel')
  await phone.tap('Add document')
  expect(await waiting()).toBe(`${link}?waiting`)
  // As the phone's own "Paste" does.
  await phone.find('Add link').and(page.locator(':focus')).waitFor()
  // The text goes in at the cursor or over a selection. That the field then holds `?pasted` alone
  // shows that the kept address was selected when the dialog opened.
  await page.keyboard.insertText(`${link}?pasted`)
  expect(await waiting()).toBe(`${link}?pasted`)
  await phone.type('Add link', `${link}?waiting`)

  await phone.tap('Add')
  await phone.sees(saved)
  await phone.tap('Add document')
  expect(await waiting()).toBe('')

  // Here the app reports a failure although the server has saved the link: the count goes from 1
  // to 2. Once the app learns of the document, the link stops waiting, which may take a moment,
  // hence the poll.
  await addInVain(link, { dropConnection: 'during' })
  await expect.poll(() => saved.count()).toBe(2)
  await phone.tap('Add document')
  await expect.poll(waiting).toBe('')

  await addInVain(`${link}?unwanted`, { status: 400 })
  // A feed post with the same address does not count as the saved link. It has to be on screen
  // before the field is read, so that the app is known to have it by then.
  const post = {
    category: 'rss',
    triage_status: 'new',
    title: 'Its summary',
    saved_at: Date.now(),
    last_status_update: Date.now(),
    url: `${link}?unwanted`,
  }
  await new TestClient(server).push([{ op: 'add', path: '/documents/post', value: post }])
  await phone.leaveAndReturn()
  await phone.sees(page.getByRole('article', { name: post.title }))
  await phone.tap('Add document')
  expect(await waiting()).toBe(post.url)
  // Emptying the field and closing the dialog gives the link up.
  await phone.type('Add link', '')
  await phone.tap('Cancel')
  await phone.tap('Add document')
  expect(await waiting()).toBe('')
})

test('a feed that was added offline as the app ended is told to be none once the server has looked', async () => {
  const server = await serveApp()
  const first = await openAsPhone(server)
  await first.tap('Feed')
  await first.tap('Add feed')
  await first.tap('Subscribe to RSS feed')
  await first.page.context().setOffline(true)
  // A PDF, so the server finds no feed in it. Offline, the app cannot know that yet and reports
  // the feed as added.
  const url = `${server.address}/samples/report.pdf`
  await first.type('Enter feed name or URL', url)
  await first.tap(first.page.getByRole('checkbox'))
  await first.glimpses('Feed added')
  const second = await startAgain(first)
  await second.glimpses(`No feed was found at ${url}`)
  const isSubscribed = async () => {
    const { rssFeeds } = await new TestClient(server).pull()
    return Object.values(rssFeeds ?? {}).some((feed) => feed.url === url)
  }
  // The failed look does not itself remove the feed; that is left to Undo.
  expect(await isSubscribed()).toBe(true)
  await second.tap('Undo')
  await expect.poll(isSubscribed).toBe(false)
})

test('a query becomes a view with tabs of its own, and goes again', async () => {
  const phone = await openAsPhone(await serveApp())
  await phone.tap('Search')
  await phone.tap('Filter by query')
  await phone.type(/tag:favorite/, 'kind:article')
  await phone.tap('Show')
  await phone.sees(/Key kind not supported/)
  await phone.tap('Ok')
  await phone.type(/tag:favorite/, 'category:article')
  await phone.tap('Show')
  await phone.sees('Unsaved view')

  await phone.tap('Save')
  await phone.type(/Short reads/, 'All articles')
  await phone.tap('Save')
  await phone.sees('All articles')
  await phone.tap('View actions')
  await phone.tap('Split view')
  await phone.tap('Location')
  await phone.sees(phone.page.getByRole('tab', { name: 'Archive' }))

  await phone.tap('View actions')
  await phone.tap('Delete filtered view')
  await phone.tap('OK')
  await phone.glimpses('Filtered view removed')
  await phone.sees(/Recent searches will/)
  await expect.poll(() => phone.page.getByText('All articles').count()).toBe(0)
})

test('a copied address is offered on the return: saved with a tap, or swiped away', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server, { permissions: ['clipboard-read', 'clipboard-write'] })
  const question = 'Add copied URL to Library?'
  const copy = async (path: string) => {
    const address = `${server.address}${path}`
    await phone.page.evaluate((text) => navigator.clipboard.writeText(text), address)
    await phone.leaveAndReturn()
    return phone.reach(question)
  }

  // Nothing has to exist at this address, as the offer is swiped away unused: 100 pixels to the
  // right at the same height.
  const { x, y } = await copy('/elsewhere')
  await phone.finger.drag({ x, y }, { x: x + 100, y })
  await phone.seesNo(question)

  await copy('/samples/articles/on-keeping-a-commonplace-book')
  await phone.tap('Add')
  await phone.seesNo(question)
  await phone.sees(phone.page.getByRole('article', { name: 'On Keeping a Commonplace Book' }))

  // The line break arrives in the field as a space. The two addresses together are no valid URL,
  // and the text stays there after the refusal.
  const twoLines = 'https://a.example/\nhttps://b.example/'
  await phone.page.evaluate((text) => navigator.clipboard.writeText(text), twoLines)
  await phone.tap('Add document')
  await phone.tap('Paste from clipboard')
  await phone.tap('Add')
  await phone.glimpses(/Please, enter a valid URL/)
  const field = phone.page.getByRole('textbox', { name: 'Link' })
  expect(await field.inputValue()).toBe('https://a.example/ https://b.example/')
})
