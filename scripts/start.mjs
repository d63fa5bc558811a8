/*
 * Builds the web app and serves it from this process; the port is checked before the slow work,
 * and the packages must be in place before the build.
 */
import { exportApp, sameOrigin } from './buildApp.mjs'
import { buildParts } from './buildParts.mjs'
import { checkPort } from './port.mjs'
import { startServer } from './server.mjs'
import { fail, installPackages, root } from './workspace.mjs'

await checkPort()
await installPackages()
console.log('Building the app ...')
await buildParts()
const appFolder = `${root}/dist/web`
const { isOk, output } = await exportApp('web', appFolder, { isQuiet: true, env: sameOrigin })
if (!isOk) fail(`${output}\nThe app could not be built.`)
await startServer({ appFolder })
