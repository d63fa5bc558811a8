import { afterAll } from 'vitest'
import { closeServers } from './app'
import { closeBrowsers } from './chromium'

// The last comes first.
afterAll(closeServers)
afterAll(closeBrowsers)
