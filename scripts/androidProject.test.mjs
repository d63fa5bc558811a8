/*
 * Runs Expo's prebuild once in a temporary copy of the project and checks the Android project that
 * comes out: manifest, assets, resources and MainActivity. The set-up fills the shared variables,
 * and the tests only read them, so their order doesn't matter. Gradle never runs here, so what it
 * merges in from the libraries' manifests is not seen. Many expected values repeat texts of the
 * plugins in scripts/androidPlugins and have to change with them.
 */
import { execFile } from 'node:child_process'
import { cp, mkdtemp, readdir, readFile, rm, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { AndroidConfig } from 'expo/config-plugins'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildSettings } from '#/foundations/build/buildSettings'
import { root } from './workspace.mjs'

/**
 * Prebuild sees only these and the linked node_modules. A plugin or picture that lies elsewhere in
 * the project needs its folder named here, or prebuild won't find it in the copy.
 */
const SOURCES = [
  'app.json',
  'app.config.js',
  'package.json',
  'assets',
  'public',
  'scripts',
  'modules',
]

let copy, main, manifest, application

/**
 * Resolves to what the tool prints. A tool that ends with an error code makes the promise reject,
 * so a failed prebuild stops the set-up instead of leaving half a project to the tests.
 */
async function runTool(tool, ...args) {
  const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' }
  const file = `${root}/node_modules/.bin/${tool}`
  return (await promisify(execFile)(file, args, { cwd: copy, env })).stdout
}

/** The project that Gradle would be given, made in a copy. */
beforeAll(async () => {
  copy = await mkdtemp(join(tmpdir(), 'ombrel-android-'))
  for (const name of SOURCES) await cp(join(root, name), join(copy, name), { recursive: true })
  // A link is enough, since packages are only read through it. The clean-up removes the link, not
  // the folder behind it.
  await symlink(join(root, 'node_modules'), join(copy, 'node_modules'))
  await runTool('expo', 'prebuild', '--platform', 'android', '--no-install')
  main = join(copy, 'android/app/src/main')
  const file = join(main, 'AndroidManifest.xml')
  ;({ manifest } = await AndroidConfig.Manifest.readAndroidManifestAsync(file))
  ;[application] = manifest.application
}, 300_000)

afterAll(() => rm(copy, { recursive: true, force: true }))

/**
 * The parsed manifest keeps the attributes of an element under $. A missing list of elements gives
 * an empty list, and an element without the attribute gives undefined.
 */
const valuesOf = (elements = [], name) => elements.map(({ $ }) => $[`android:${name}`])

test('carries every font of the reading page and of the app', async () => {
  const fonts = [
    ...(await readdir(`${root}/public/fonts`)),
    ...(await readdir(`${root}/assets/fonts`)),
  ]
  // With empty font folders the comparison below would pass without checking anything; one known
  // name rules that out.
  expect(fonts).toContain('Literata[opsz,wght].woff2')
  expect(await readdir(`${main}/assets/fonts`)).toEqual(expect.arrayContaining(fonts))
})

test('carries the page and the engine of the PDF view', async () => {
  expect(await readdir(`${main}/assets/pdf`)).toEqual(['engine.bin', 'page.txt'])
})

test('takes its links, whichever icon is chosen', () => {
  // Each alias is an entrance of its own with its own filters, so the links are checked on the
  // main activity and on every alias.
  for (const entrance of [application.activity[0], ...(application['activity-alias'] ?? [])]) {
    const links = entrance['intent-filter']
      .filter(({ category }) => valuesOf(category, 'name').some((name) => /BROWSABLE/.test(name)))
      .flatMap(({ data }) => data)
      .map(({ $ }) => `${$['android:scheme']}://${$['android:host'] ?? ''}`)
    const { webAppOrigin, secondWebOrigin } = buildSettings
    expect(links).toEqual(
      expect.arrayContaining(['tallvane://', 'feed://', webAppOrigin, secondWebOrigin]),
    )
  }
})

test('forgets the link that once began a screen that Android brings back, and keeps the new one', async () => {
  const activity = await readFile(`${main}/java/app/ombrel/MainActivity.kt`, 'utf8')
  // The dot doesn't match a line break, so the condition and setData must share a line. [^}]* may
  // run over lines but not past a closing brace, which keeps super.onCreate in the same function,
  // after the link is cleared.
  expect(activity).toMatch(/savedInstanceState != null.*setData\(null\)[^}]*super\.onCreate\(/)
  expect(activity, 'the link that brought it back').toMatch(
    /fun onNewIntent[^}]*setIntent\(intent\)[^}]*super\.onNewIntent\(/,
  )
})

test('keeps its screen, and what is being typed, when a keyboard comes or goes', () => {
  const [activity] = application.activity
  // The plugin appends only 'navigation'; the two keyboard values have to be there already.
  expect(activity.$['android:configChanges'].split('|')).toEqual(
    expect.arrayContaining(['keyboard', 'keyboardHidden', 'navigation']),
  )
})

test('may ask which apps open any kind of link', () => {
  // An entry of queries may name something other than intents, hence the empty default.
  const intents = manifest.queries.flatMap(({ intent = [] }) => intent)
  expect(intents.flatMap(({ data }) => valuesOf(data, 'scheme'))).toContain('*')
})

test("reads none of the person's media, and keeps the library out of the cloud backup", () => {
  // An entry with tools:node="remove" tells Gradle to drop that permission, so it doesn't count as
  // asked for.
  const asked = manifest['uses-permission'].filter(({ $ }) => $['tools:node'] !== 'remove')
  const needless = /READ_MEDIA|READ_EXTERNAL|SYSTEM_ALERT_WINDOW/
  expect(valuesOf(asked, 'name').filter((name) => needless.test(name))).toEqual([])
  expect(application.$['android:allowBackup']).toBe('false')
})

test('keeps its player, which knows the session, closed to other apps', () => {
  // The library's own manifest declares the same service. tools:replace lets the value from here
  // win when Gradle merges the two.
  expect(application.service.map(({ $ }) => $)).toContainEqual({
    'android:name': 'com.doublesymmetry.trackplayer.service.MusicService',
    'android:exported': 'false',
    'tools:replace': 'android:exported',
  })
})

test('loads pictures also from sites that have them on plain HTTP only', () => {
  // The plugin allowLocalServer sets the attribute that is ruled out below, so it can't be in use
  // together with allowPlainHttp.
  expect(application.$).toMatchObject({ 'android:usesCleartextTraffic': 'true' })
  // It would have the last word.
  expect(application.$).not.toHaveProperty('android:networkSecurityConfig')
})

test('has pictures of its own for the launcher, the start and notifications', async () => {
  expect(await readdir(`${main}/res/mipmap-xxhdpi`)).toContain('ic_launcher_foreground.webp')
  expect(await readdir(`${main}/res/drawable-xxhdpi`)).toContain('notification_icon.png')
  expect(await readFile(`${main}/res/values/styles.xml`, 'utf8')).toContain('Theme.SplashScreen')
})

test('has four icons to choose from, with colours for day and night', async () => {
  const names = ['AppIconModern', 'AppIconModernDark', 'AppIconClassic', 'AppIconClassicDark']
  const aliases = application['activity-alias']
  // Compared in order, so the names must stand as they do in ICONS of appIcons.cjs.
  expect(valuesOf(aliases, 'name')).toEqual(names.map((name) => `.MainActivity${name}`))
  expect(await readdir(`${main}/res/mipmap-anydpi-v26`)).toEqual(
    expect.arrayContaining(valuesOf(aliases, 'icon').map((icon) => `${icon.split('/')[1]}.xml`)),
  )
  const nightColors = await readFile(`${main}/res/values-night/colors.xml`, 'utf8')
  expect(nightColors).toContain('iconBackgroundAppIconModern')
})

test('links the modules for start links and volume keys, and what these are heard with', async () => {
  const linked = await runTool(
    'expo-modules-autolinking',
    'resolve',
    '--platform',
    'android',
    '--json',
  )
  expect(linked).toContain('app.ombrel.startlink.StartLinkModule')
  expect(linked).toContain('app.ombrel.volumekeys.VolumeKeysModule')
  expect(linked).toContain('app.ombrel.volumekeys.VolumeKeysPackage')
})
