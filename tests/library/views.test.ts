/*
 * Checks that lists, tags, feeds and views stay right when they are renamed, or changed by another
 * device, while the person is in the midst of them. One server and one main phone serve the whole
 * run, so changes last from test to test and the order matters: the view that gets deleted has had
 * its query edited before. Another device is played by writing to the server's state and having
 * the phone leave and return. After each test, the errors gathered by the main phone must be none.
 */
import { setTimeout } from 'node:timers/promises'
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { pressInBars } from '../reading/byFinger'
import { tapHighlight } from '../reading/tapHighlight'

let server: RunningServer
let phone: Phone

beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  await phone.sees('Add document')
})
afterEach(() => expect(phone.errors).toEqual([]))

/**
 * Functions, because `phone` is not set until `beforeAll` has run. The exact name keeps a tab from
 * matching a longer one that contains it.
 */
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true })
const field = () => phone.page.getByRole('dialog').getByRole('textbox').first()
/**
 * A button's text runs name and count together: `Highlighted6` is the view Highlighted with 6
 * documents.
 */
const view = (nameAndCount: RegExp) =>
  phone.page.getByRole('button').filter({ hasText: nameAndCount })

test('marks in a folder stand beside what another device does to it', async () => {
  type Folder = { childrenRssItems?: { rssSourceId: string }[] }
  const { email } = server.account
  const readFolders = () =>
    server.controls.readState(email)['rssFoldersAndItems'] as [Folder, ...Folder[]]
  // Read from the server's state, so it shows what has been saved, not what is marked on the
  // screen.
  const readFeeds = () => readFolders()[0].childrenRssItems!.map(({ rssSourceId }) => rssSourceId)
  const feeds = Object.entries((await new TestClient(server).pull()).rssFeeds!)
  const [hours, text] = ['Small Hours', 'Plain Text'].map(
    (name) => feeds.find(([, feed]) => feed.name === name)![0],
  )
  const mark = (name: string) => phone.page.getByRole('checkbox', { name })

  await phone.tap(tab('Feed'))
  await phone.tap('Open menu')
  await phone.tap('Science & kitchen')
  await phone.tap('Manage feeds')
  await phone.tap(mark('Kitchen Physics'))
  // Cloned, so that the push does not reach into the state that was read.
  const [folder, ...others] = structuredClone(readFolders())
  folder.childrenRssItems!.push({ ...folder.childrenRssItems![0]!, rssSourceId: text! })
  server.controls.changeState(email, { rssFoldersAndItems: [folder, ...others] })
  await phone.leaveAndReturn()
  await phone.sees(mark('Plain Text').and(phone.page.locator('[aria-checked=true]')))
  await phone.tap('Done')
  // Both changes count: the tap took Kitchen Physics out, the other device put Plain Text in. Had
  // the app saved the list as it stood when the marks were opened, the latter would be lost.
  await expect.poll(readFeeds).toEqual([hours, text])
})

test('the title follows the name of a folder and of a feed', async () => {
  await phone.tap(tab('Feed'))
  await phone.tap('Open menu')
  await phone.tap('Science & kitchen')
  await phone.tap('View actions')
  await phone.tap('Edit folder name and description')
  await phone.type(field(), 'Pots and planets')
  await phone.page.keyboard.press('Enter')
  await phone.seesNo(field())
  await phone.glimpses('Pots and planets')
  await phone.sees(phone.page.getByRole('tab', { name: 'Unseen', selected: true }))

  await phone.tap('Open menu')
  // The pattern is open at its end, as more text may follow the name on the button.
  await phone.tap(phone.page.getByRole('button', { name: /^Plain Text/ }))
  await phone.tap('Individual feed actions')
  await phone.tap('Edit feed name and description')
  await phone.type(field(), 'Plainer')
  await phone.tap('Done')
  await phone.seesNo('Plain Text')
  await phone.tap('Undo')
  await phone.glimpses('Plain Text')
  await phone.seesNo('Plainer')
})

test('a view counts what it opens, also after its query was changed', async () => {
  await phone.tap(tab('Search'))
  await phone.sees(view(/Daily digest11$/))
  await phone.tap(view(/Highlighted6$/))
  await phone.tap('View actions')
  await phone.tap('Edit query')
  // The new query finds 5 documents where the old one found 6, and the name stays, so
  // `Highlighted5` at the end shows that the count follows the new query.
  await phone.type(field(), 'in:archive')
  await phone.page.touchscreen.tap(200, 100)
  await phone.tap('Save')
  await phone.sees(phone.page.getByRole('article', { name: 'Slow Water' }))
  await phone.tap(phone.page.getByRole('button', { name: 'Search', exact: true }))
  await phone.sees(view(/Highlighted5$/))
})

test('a view that another device has deleted is left, with a word about it', async () => {
  const { email } = server.account
  type Views = Record<string, { name: string }>
  const views = server.controls.readState(email)['filteredViews'] as Views
  const [id] = Object.entries(views).find(([, { name }]) => name.includes('Highlighted'))!
  await phone.tap(tab('Library'))
  await phone.tap(tab('Search'))
  // The pattern takes whatever count there is, since the test before has changed the query.
  await phone.tap(view(/Highlighted\d+$/))
  await phone.sees('View actions')
  const { [id]: _deleted, ...others } = views
  server.controls.changeState(email, { filteredViews: others })
  await phone.leaveAndReturn()
  await phone.glimpses('This view no longer exists')
  await phone.sees(view(/Shortlist\d+$/))
})

test('what is being typed stays when another device changes the same view', async () => {
  type Views = Record<string, { name: string; description?: string }>
  const { email } = server.account
  const readViews = () => server.controls.readState(email)['filteredViews'] as Views
  const [id, stored] = Object.entries(readViews()).find(([, { name }]) => /Short reads/.test(name))!
  await phone.tap(tab('Library'))
  await phone.tap(tab('Search'))
  await phone.tap(view(/Short reads/))
  await phone.tap('View actions')
  await phone.tap('Edit name and description')
  // The name is typed but not saved when the description arrives. The open dialog must take up the
  // untouched field and leave the typed one, and Save must then write both.
  await phone.type(field(), 'Tea breaks')
  const description = 'With biscuits'
  server.controls.changeState(email, {
    filteredViews: { ...readViews(), [id]: { ...stored, description } },
  })
  await phone.leaveAndReturn()
  const written = phone.page.getByRole('textbox', { name: 'Description' })
  await expect.poll(() => written.inputValue()).toBe(description)
  await phone.tap('Save')
  await expect.poll(() => readViews()[id]).toMatchObject({ name: 'Tea breaks', description })
})

test('a tag may be named like anything that every object has', async () => {
  await phone.tap(tab('Library'))
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  await phone.type('Find tag', 'how')
  await phone.tap('Clear')
  await phone.seesNo('Cancel')
  // Clearing ends the search, so Cancel goes, yet the field stays within reach.
  expect(await phone.canReach('Find tag')).toBe(true)
  await phone.type('Find tag', 'cit')
  await phone.sees('Cancel')
  await phone.tap('city')
  await phone.tap('Tag actions')
  await phone.tap('Edit tag')
  // Plain objects inherit `constructor`, so a bare lookup by tag name would find a function where
  // no such tag is stored.
  await phone.type(field(), 'constructor')
  await phone.tap('Done')
  await phone.sees(view(/^constructor\d/))
})

test('whoever removes a tag from an empty list is told of the highlights that have it', async () => {
  await phone.tap(tab('Library'))
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  await phone.tap(view(/^quotes0/))
  await phone.sees('No documents found')
  await phone.tap('Tag actions')
  await phone.tap('Remove tag')
  // The list is empty because its count takes documents alone: 0 of them have the tag, but 3
  // highlights do.
  await phone.sees(/all the docs\. 3 highlights will lose it, too\.$/)
  await phone.tap(phone.page.getByRole('alertdialog').getByText('Cancel'))
  await phone.back()
})

test('a list that lies over a document follows the new name of its tag', async () => {
  await phone.tap(tab('Home'))
  await phone.tap(tab('Library'))
  // Closes what lies over its first screen.
  await phone.tap(tab('Library'))
  await phone.tap('A Queue Is a Promise')
  await pressInBars(phone, 'Document info')
  // No count follows the name here, unlike in the list of tags.
  await phone.tap(view(/^software$/))
  await phone.tap('Tag actions')
  await phone.tap('Edit tag')
  await phone.type(field(), 'programs')
  await phone.tap('Done')
  await phone.sees(phone.page.getByRole('article').filter({ hasText: 'programs' }))
  // The list was opened from the document's info, so going back leads there first.
  await phone.back()
  await phone.sees('Document info')
  await phone.back()
})

test('on a narrow phone, the search field has room for its buttons', async () => {
  // A phone of its own, so that the shared one keeps its size and place. Tapping both buttons
  // shows that they can be reached at a width of 360.
  const narrow = await openAsPhone(server, { viewport: { width: 360, height: 640 } })
  await narrow.tap('Search')
  await narrow.type('Search your Library', 'queue')
  await narrow.tap('Clear')
  await narrow.tap('Cancel')
  await narrow.sees('Filtered views')
  await narrow.page.context().close()
})

test('a link to a list closes what lies over it, and one to a known feed says one thing', async () => {
  const { page } = phone
  const row = (name: string) => page.getByRole('article', { name })
  // In a browser, links come from a page of our own server that the app has opened.
  await phone.tap(tab('Library'))
  await phone.longPress(row('Getting Started'))
  const [opened] = await Promise.all([page.waitForEvent('popup'), phone.tap('View original')])
  await opened.waitForLoadState()
  // Runs in the opened page, which sends the message to the app as its opener. The app's page is
  // then brought to the front again, as the new one had taken its place.
  const follow = (url: string) =>
    opened.evaluate((url) => window.opener.postMessage({ type: 'app-link', url }, '*'), url)
  await page.bringToFront()
  await phone.back()

  // The cases differ in what lies over the list: an open document, the actions of a row, the menu,
  // and the choice of an image to share.
  await phone.tap(row('Getting Started'))
  await phone.sees('Open the menu')
  await follow('tallvane:///archive/')
  await phone.sees(row('The Repair Café'))

  await phone.longPress(row('The Repair Café'))
  await phone.sees('Note and tags')
  await follow('tallvane:///later/')
  await phone.seesNo('Note and tags')
  await phone.tap('Open menu')
  await phone.sees('Books')
  await follow('tallvane:///archive/')
  await phone.sees(row('The Repair Café'))

  await phone.tap(tab('Home'))
  await phone.tap('A Queue Is a Promise')
  await tapHighlight(phone)
  await phone.tap('More actions')
  await phone.tap('Share as image')
  await phone.sees('Classic')
  await follow('tallvane:///archive/')
  await phone.sees(row('The Repair Café'))

  const { rssFeeds } = await new TestClient(server).pull()
  await follow(`feed:${Object.values(rssFeeds!)[0]!.url}`)
  await phone.glimpses('You are already subscribed to this feed')
  // `count()` looks once without waiting, so it has to follow the message above.
  expect(await phone.find('Successfully subscribed').count()).toBe(0)
})

test('a long renaming leaves the person where they have gone meanwhile', async () => {
  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  const sample = Object.values(documents).find(({ title }) => /^How Maps Learned/.test(`${title}`))!
  const tags = { everywhere: { name: 'everywhere', type: 'manual', created: 1 } } as const
  // With 400 documents to change, the renaming is meant to be still at work while the person moves
  // on to the feed and opens something there.
  const ids = Array.from({ length: 400 }, (_, i) => `copy${i}`)
  for (const id of ids) {
    // Without children, as the sample's highlights belong to the sample.
    server.controls.changeDocument(email, id, { ...sample, title: id, children: [], tags })
  }
  await phone.leaveAndReturn()
  await phone.tap(tab('Library'))
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  await phone.tap(view(/^everywhere400/))
  await phone.tap('Tag actions')
  await phone.tap('Edit tag')
  await phone.type(field(), 'nowhere')
  await phone.tap('Done')
  await phone.tap(tab('Feed'))
  await phone.tap(phone.page.getByRole('article'))
  await pressInBars(phone, 'Document actions')
  // Waits until no copy is without the new tag, that is, until the renaming has reached the server
  // in full.
  await expect
    .poll(() => ids.filter((id) => !server.controls.readDocument(email, id)!.tags!['nowhere']))
    .toEqual([])
  // A jump back to the list could come just after the last change; half a second gives it time to
  // show.
  await setTimeout(500)
  await phone.sees('Whisperkind')
  await phone.back()
  await phone.back()
  await phone.tap(tab('Library'))
  await phone.sees(view(/^nowhere400/))
})
