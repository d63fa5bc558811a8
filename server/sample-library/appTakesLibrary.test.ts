/*
 * Signs a real app client in to each sample account, lets it set up, and compares the documents it
 * holds with those a plain client pulls from the same server.
 */
import { expect, test } from 'vitest'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeDevice, startClient } from '#/syncing/testClient.node'
import { provideTestServer, TestClient } from '../testClient'
import { sampleAccounts } from './fillServer'

const host = provideTestServer({ library: 'sample' })

/** What an app drops or adds would come back as a difference with each pull. */
test.each(Object.entries(sampleAccounts))(
  'the app keeps the %s library as it is',
  async (_, { email }) => {
    const app = await startClient({
      address: host.server.address,
      device: makeDevice(),
      sessionId: host.server.controls.signIn(email),
    })
    try {
      await app.setUp()
      const kept = await app.documents.findAll()
      const { documents } = await new TestClient(host.server, email).pull()
      // Keyed by id, so order does not matter. Properties that the app does not sync are removed
      // first, as they would count as differences.
      expect(
        Object.fromEntries(
          kept.map((document) => [document.id, removeNonSyncingProperties(document)]),
        ),
      ).toEqual(documents)
    } finally {
      await app.close()
    }
  },
)
