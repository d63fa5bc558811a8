/** Builds the app with its code inside, so that it starts without this computer, and installs it. */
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
    'The phone app is built with JDK 17 and an Android SDK. Install them and name the SDK in ANDROID_HOME.',
  )
}

// The phone reaches the local server of this machine under the same address as we do.
const reversing = await run(`${sdk}/platform-tools/adb`, ['reverse', `tcp:${port}`, `tcp:${port}`])
if (!reversing.isOk) {
  fail(
    'The phone could not be led to the local server. Connect one phone or emulator, or name one of several in ANDROID_SERIAL.',
  )
}

await installPackages()
await buildParts()

const env = { ANDROID_HOME: sdk, EXPO_PUBLIC_PRODUCTION_SERVER_ORIGIN: `http://127.0.0.1:${port}` }
const expo = (args, moreEnv) =>
  run(`${root}/node_modules/.bin/expo`, args, { env: { ...env, ...moreEnv } })

// Anew each time: `android/` is made from `app.json`, the plugins and the fonts, which may have changed.
const project = await expo(['prebuild', '--platform', 'android', '--clean', '--no-install'])
if (!project.isOk) fail('The Android project could not be made; the reason stands above.')

const { isOk } = await expo(['run:android', '--variant', 'release', '--no-bundler'], {
  CI: 'false',
})
process.exit(isOk ? 0 : 1)
