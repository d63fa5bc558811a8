import { root, run } from './workspace.mjs'

/** The app then asks the very server that a browser loads it from. */
export const sameOrigin = {
  EXPO_PUBLIC_SERVER_BASE_URL: 'same-origin',
  EXPO_PUBLIC_PRODUCTION_SERVER_ORIGIN: 'same-origin',
}

/** Bundles the app for "web" or "android" into the folder. */
export function exportApp(platform, folder, options, ...moreArguments) {
  return run(
    `${root}/node_modules/.bin/expo`,
    ['export', '--platform', platform, '--output-dir', folder, ...moreArguments],
    options,
  )
}
