import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { buildParts } from './buildParts.mjs'
import { port } from './port.mjs'
import { fail, installPackages, root, run } from './workspace.mjs'

const sdk = [
  process.env.ANDROID_HOME,
  `${homedir()}/Android/Sdk`,
  `${homedir()}/Library/Android/sdk`,
].find((folder) => folder && existsSync(`${folder}/platform-tools`))

if (!sdk) {
  fail(
    'The phone app is built with an Android SDK. Install one and name its folder in ANDROID_HOME.',
  )
}

await installPackages()
await buildParts()
// The phone reaches the local server of this machine under the same address as we do.
await run(`${sdk}/platform-tools/adb`, ['reverse', `tcp:${port}`, `tcp:${port}`])
const { isOk } = await run(`${root}/node_modules/.bin/expo`, ['run:android'], {
  env: {
    ANDROID_HOME: sdk,
    CI: 'false',
    EXPO_PUBLIC_SERVER_BASE_URL: `http://127.0.0.1:${port}`,
  },
})
process.exit(isOk ? 0 : 1)
