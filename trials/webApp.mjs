import { resolve } from 'node:path'
import { exportApp, sameOrigin } from '../scripts/buildApp.mjs'
import { buildParts } from '../scripts/buildParts.mjs'
import { fail, installPackages } from '../scripts/workspace.mjs'

/** Gives the folder of the browser app: a ready build that APP_FOLDER names, or a new one in `folder`. */
export async function prepareWebApp(folder) {
  if (process.env.APP_FOLDER) return resolve(process.env.APP_FOLDER)
  await installPackages()
  console.log('Building the app ...')
  await buildParts()
  const { isOk, output } = await exportApp('web', folder, { isQuiet: true, env: sameOrigin })
  if (!isOk) fail(`${output}\nThe app could not be built.`)
  return folder
}
