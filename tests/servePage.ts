/*
 * Bundles one test module for the browser in memory and serves it on a local port as a page with a
 * root element. Source files that use worklets pass through Babel first, and esbuild does the
 * rest, with the web versions of modules put before the general ones. The SQLite files are read
 * from the public folder on request, and any other path gets the page itself.
 */
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { transformAsync } from '@babel/core'
import { build, type Plugin } from 'esbuild'

const root = fileURLToPath(new URL('../', import.meta.url))

/** Functions of the animation thread need their compiler in a browser too. */
const worklets: Plugin = {
  name: 'worklets',
  setup({ onLoad }) {
    onLoad({ filter: /\/src\/.*\.[jt]sx?$/ }, async ({ path }) => {
      const source = await readFile(path, 'utf8')
      // Most of the cost is in Babel, so it sees only files that mention worklets or the animation
      // library. Returning undefined leaves the others to esbuild's own loading.
      if (!/'worklet'|react-native-reanimated/.test(source)) {
        return undefined
      }
      const result = await transformAsync(source, {
        filename: path,
        configFile: false,
        plugins: [
          ['@babel/plugin-syntax-typescript', { isTSX: path.endsWith('x') }],
          'react-native-worklets/plugin',
        ],
      })
      // Babel has only parsed the types and left them in, so esbuild still needs a TypeScript
      // loader to remove them.
      return { contents: result?.code ?? '', loader: path.endsWith('x') ? 'tsx' : 'ts' }
    })
  },
}

/** Serves a page that runs one module below `tests`, built like the browser's app. */
export async function servePage(entry: string): Promise<{ address: string; close(): void }> {
  const { outputFiles } = await build({
    absWorkingDir: root,
    entryPoints: [`tests/${entry}`],
    bundle: true,
    write: false,
    format: 'iife',
    alias: { 'react-native': 'react-native-web' },
    resolveExtensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.mjs', '.web.js', '.js', '.json'],
    plugins: [worklets],
    define: { __DEV__: 'true', global: 'globalThis', 'process.env': '{"NODE_ENV":"development"}' },
  })
  const script = outputFiles[0]!.text
  const server = createServer(async (request, response) => {
    const path = request.url!
    if (path === '/script.js') {
      response.setHeader('Content-Type', 'text/javascript').end(script)
    } else if (path.startsWith('/sqlite/')) {
      response.setHeader(
        'Content-Type',
        path.endsWith('.js') ? 'text/javascript' : 'application/wasm',
      )
      response.end(await readFile(`${root}/public${path}`))
    } else {
      response.setHeader('Content-Type', 'text/html')
      response.end(
        '<!doctype html><div id="root"></div><script>partsMark = ""</script><script src="/script.js"></script>',
      )
    }
  })
  // Port 0 lets the system pick a free one. Its number is known only once the server listens, so
  // this has to be awaited before the address is read.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    // Closing only stops new connections. Those that the browser keeps open would hold the server
    // up, so they are ended too.
    close: () => {
      server.close()
      server.closeAllConnections()
    },
  }
}
