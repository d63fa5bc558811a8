/*
 * Has Expo work out the Android manifest without a build, and checks that its `queries` name the
 * scheme `*`, which stands for links of any scheme.
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import { root } from './workspace.mjs'

test('the phone app may ask which apps open any kind of link', async () => {
  const { stdout } = await promisify(execFile)(
    `${root}/node_modules/.bin/expo`,
    ['config', '--type', 'introspect', '--json'],
    { cwd: root, env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' } },
  )
  const { manifest } = JSON.parse(stdout)._internal.modResults.android.manifest
  // Queries without an `intent` and intents without `data` count as empty.
  const schemes = manifest.queries
    .flatMap(({ intent = [] }) => intent)
    .flatMap(({ data = [] }) => data.map(({ $ }) => $['android:scheme']))
  expect(schemes).toContain('*')
})
