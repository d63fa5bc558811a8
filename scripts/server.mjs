import { port } from './port.mjs'
import { root } from './workspace.mjs'

/** Bundles the local server and runs it in this process; it prints its address and the account. */
export async function startServer({ appFolder } = {}) {
  const { build } = await import('esbuild')
  const outfile = `${root}/dist/server.mjs`
  await build({
    absWorkingDir: root,
    entryPoints: ['server/main.ts'],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    sourcemap: 'inline',
    logLevel: 'warning',
  })
  process.env.PORT = String(port)
  process.env.DATA_FOLDER ??= `${root}/.data`
  if (appFolder) process.env.APP_FOLDER = appFolder
  await import(outfile)
}
