/*
 * Runs `fetchFromWeb` against small sites on this machine, so that real requests, redirects and
 * broken connections are tried instead of a mocked `fetch`. Each site is a handler given to
 * `serveSite`, and what it answers depends on the path, on how often it was asked or on the row of
 * a table. The tests then look at the file that came, at the text of the error or at what the
 * handler has heard. Sites are closed before the expectations, so that one that fails leaves no
 * server open.
 */
import { setTimeout } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { serveSite } from '../testSite'
import { fetchFromWeb, findWebAddress } from './fetchFromWeb'

// Also runs after a test that failed. Otherwise its stopped clock would stay for the tests below,
// and their time limits would never pass.
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  ['a PDF takes as long as it comes', '%PDF-1.7', true],
  ['a page has to be there soon', '<p>A page', false],
])('%s', async (_, start, isTaken) => {
  const site = await serveSite(async (_request, response) => {
    response.write(start)
    for (let part = 0; part < 2; part++) {
      // This wait is real, as it comes from `node:timers/promises`. It gives the part written
      // before it time to arrive and restart the limit before the clock jumps.
      await setTimeout(300)
      // Two jumps make 20 seconds, above the limit of 15. With a PDF, the part read at 10 seconds
      // moves the end to 25, but a page is still held to 15 and is given up during the second
      // jump.
      vi.advanceTimersByTime(10_000)
      response.write('.')
    }
    response.end()
  })
  // Has to come before the request, whose timer must be made by the false clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const size = await fetchFromWeb(site.address).then(({ bytes }) => bytes.length, String)
  site.close()
  expect(size).toEqual(isTaken ? start.length + 2 : expect.stringContaining('in time'))
})

test('a name and a password in an address are sent to its host alone, and stay out of what is read there', async () => {
  const heard: string[] = []
  const answer = (name: string, paths: Record<string, string>) =>
    serveSite((request, response) => {
      // Without the header, `atob('')` leaves nothing behind the name, which is the "other "
      // expected below.
      heard.push(`${name} ${atob(request.headers.authorization?.replace('Basic ', '') ?? '')}`)
      const location = paths[request.url!]
      response.writeHead(location ? 301 : 200, location ? { location } : {}).end('<rss/>')
    })
  const other = await answer('other', {})
  const paths: Record<string, string> = { '/away': `${other.address}/feed` }
  const site = await answer('site', paths)
  // The site's own address is known only once it runs. The handler looks into the same object at
  // each request, so it finds this entry.
  paths['/old'] = `${site.address}/new`
  // The password reads "sé:1%" when decoded. Its last "%" begins no code, and `decodeURIComponent`
  // would throw at it.
  const login = (path: string) => site.address.replace('//', '//ann:s%C3%A9%3A1%@') + path

  const { url, movedTo } = await fetchFromWeb(login('/old'))
  const elsewhere = await fetchFromWeb(login('/away'))
  site.close()
  other.close()
  expect({ url, movedTo }).toEqual({ url: `${site.address}/new`, movedTo: login('/new') })
  expect(elsewhere.privateUrl).toBe(`${other.address}/feed`)
  // `atob` gives one character for each byte, so the expected login has to be its UTF-8 bytes read
  // as Latin-1.
  const sent = Buffer.from('ann:sé:1%').toString('latin1')
  expect(heard).toEqual([`site ${sent}`, `site ${sent}`, `site ${sent}`, 'other '])
})

const leadOn = (location: string) => ({ 'set-cookie': 'a=1; HttpOnly', location })
const refresh = (content: string) => `<meta http-equiv="refresh" content="${content}">`

test.each([
  ['in UTF-8', [302, leadOn(Buffer.from('/über').toString('latin1'))], ''],
  [
    'by the page itself',
    [200, {}],
    `<title>Moved</title>${refresh('0; url=/%C3%BCber')}Click <a>here</a>`,
  ],
  [
    'for browsers without scripts',
    [200, {}],
    `<noscript>${refresh("0;URL='/über'")}</noscript><script>go()</script>`,
  ],
  [
    'to what it shows in a frame',
    [200, {}],
    '<frameset><frame src="/menu"><frame name="main" src="/über"></frameset><noframes>Go on</noframes>',
  ],
  ['by the answer', [200, { refresh: '0; url=/%C3%BCber' }], 'Redirecting…'],
  [
    'out of a site that asks first',
    [200, {}],
    '<meta name="robots" content="noindex">This link leads to another site: <a href="OTHER">OTHER</a> <a href="https://help.example/">Why?</a>',
  ],
  [
    'by a script that names the way',
    [200, {}],
    '<meta property="og:title" content="Boats"><a href="OTHER">Click here</a><script>redirectSoon("OTHER", 0)</script>',
  ],
  [
    'by a script that has it in a variable',
    [200, {}],
    '<div style="display: none">Please <a href="OTHER">click here</a></div><script>var u = "OTHER"; if (s) window.location.href = u</script>',
  ],
  [
    'but not to the tickets of a concert, whose script repeats the page',
    [200, {}],
    String.raw`<h1>Concert</h1><a href="http://localhost:9/a">Tickets</a><script type="application/ld+json">{"url":"http://localhost:9/a"}</script><script>track(location); self.__next_f.push([1,"[\"$\",\"a\",null,{\"href\":\"http://localhost:9/a\"}]"])</script>`,
  ],
  [
    'but not out of a note that search engines pass over',
    [200, {}],
    '<meta name="robots" content="noindex"><time>4 May</time> On tides: <a href="http://localhost:9/a">http://localhost:9/a</a>',
  ],
  [
    'but not out of a short post',
    [200, {}],
    'About tides: <a href="http://localhost:9/a">http://localhost:9/a</a>',
  ],
  ['but not from a text', [200, {}], `${refresh('5; url=/über')}${'Some words. '.repeat(40)}`],
  ['but not to news', [200, {}], refresh('300; url=/über')],
] as const)('an address that leads on is followed: %s', async (name, [status, headers], page) => {
  const site = await serveSite((request, response) => {
    // However a row writes "ü", as bytes, as itself or encoded, the request has to arrive in this
    // one form.
    if (request.url === '/%C3%BCber') {
      response.end(`Found with ${request.headers.cookie}`)
    } else {
      // The same server under another host name, so that a link there leads out of the site.
      const other = site.address.replace('127.0.0.1', 'localhost')
      response.writeHead(status, headers).end(page.replaceAll('OTHER', `${other}/%C3%BCber`))
    }
  })
  const { bytes } = await fetchFromWeb(`${site.address}/first`)
  site.close()
  // Only the row with status 302 sets a cookie. For the others the missing header is written out
  // as "undefined".
  expect(String(bytes)).toBe(
    name.startsWith('but') ? page : `Found with ${status === 302 ? 'a=1' : undefined}`,
  )
})

test.each([
  ['whose length is named wrongly is whole', [0, 0], '<p>All of it'],
  ['that breaks off is asked for again', [3, 0], 'reached'],
])('a page %s', async (_, missing, expected) => {
  let requests = 0
  const site = await serveSite((_request, response) => {
    const page = '<p>All of it'
    response.writeHead(200, { 'content-length': 99 })
    // The connection ends only after the part is written. Of the 99 bytes promised, 12 come, or 9
    // where three are missing. Twice 12 counts as the whole page, but 9 and then 12 is an error.
    response.write(page.slice(0, page.length - missing[requests++]!), () => response.socket!.end())
  })
  const text = await fetchFromWeb(site.address).then(({ bytes }) => String(bytes), String)
  site.close()
  expect(text).toContain(expected)
  expect(requests).toBe(2)
})

test('the signs behind a host are none of it', async () => {
  // An address with its scheme is not probed, so this needs no network.
  expect((await findWebAddress('https://a.example),')).href).toBe('https://a.example/')
})
