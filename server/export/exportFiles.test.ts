import { unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { provideTestServer, TestClient } from '../testClient'

const host = provideTestServer()

test('an export holds the uploaded files as they were, for their owner alone', async () => {
  const { address, account, controls } = host.server
  const client = new TestClient(host.server)
  const pdf = writePdf([{ content: writeLines(['Scanned']) }])
  await client.upload('Rent 1/2: "flat".pdf', pdf)
  const form = new FormData()
  form.set('highlight_image', new Blob(['a picture']))
  const path = '/ombrel/api/upload_highlight_image/'
  await client.fetch(path, { method: 'POST', body: form })

  const order = async (call: string, email = account.email) => {
    await client.get(call).catch(() => {})
    const open = (url: string) =>
      fetch(url, { headers: { cookie: `ombrel_session=${controls.signIn(email)}` } })
    const mails = await (await open(`${address}/mails/`)).text()
    return await open(mails.match(/href="([^"]+)"/)![1]!)
  }
  const unzip = async (answer: Response) => unzipSync(new Uint8Array(await answer.arrayBuffer()))

  const all = await unzip(await order('/ombrel/api/export_full_data/'))
  const names = Object.keys(all).sort()
  expect(names).toEqual([
    expect.stringMatching(/^files\/Rent 1 2 flat \w+\.pdf$/),
    'ombrel-export.json',
    expect.stringMatching(/^pictures\/\w+\.png$/),
  ])
  expect(Buffer.from(all[names[0]!]!).equals(Buffer.from(pdf))).toBe(true)
  expect(Buffer.from(all[names[2]!]!).toString()).toBe('a picture')
  expect(JSON.parse(Buffer.from(all['ombrel-export.json']!).toString()).documents).toHaveLength(1)

  const files = await unzip(await order('/ombrel/api/export_uploaded_files/'))
  expect(Object.keys(files).sort()).toEqual([names[0], names[2]])
  const documents = await (await order('/ombrel/api/export_everything/')).json()
  expect(documents).toMatchObject({ documents: [{ category: 'pdf' }] })

  for (const link of ['/export.zip', '/export-files.zip']) {
    const stranger = await fetch(address + link, { redirect: 'manual' })
    expect(stranger.headers.get('location')).toBe(`/accounts/login?next=${link}`)
    expect(stranger.headers.get('cache-control')).toBe('no-store')
  }
})
