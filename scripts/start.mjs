import { exportApp, sameOrigin } from './buildApp.mjs'
import { buildParts } from './buildParts.mjs'
import { checkPort } from './port.mjs'
import { startServer } from './server.mjs'
import { fail, installPackages, root } from './workspace.mjs'

await checkPort()
await installPackages()
console.log('Building the app ...')
await buildParts()
const { isOk, output } = await exportApp('web', { isQuiet: true, env: sameOrigin })
if (!isOk) fail(`${output}\nThe app could not be built.`)
await startServer({ appFolder: `${root}/dist/web` })
