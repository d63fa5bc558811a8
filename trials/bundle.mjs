import { root } from '../scripts/workspace.mjs'

const common = {
  absWorkingDir: root,
  bundle: true,
  platform: 'node',
  format: 'esm',
  sourcemap: 'linked',
  logLevel: 'warning',
}

/** A program that runs the local server, or clients in processes of their own. */
export async function bundleProgram(entry, outfile) {
  const { build } = await import('esbuild')
  await build({ ...common, entryPoints: [entry], outfile, packages: 'external' })
}

/**
 * A program with the app inside, its screens excepted. `device` names the modules that stand in for
 * those of the platform. A release leaves the checks out that only developers need.
 */
export async function bundleApp(entry, outfile, device = {}, isRelease = false) {
  const { build } = await import('esbuild')
  await build({
    ...common,
    entryPoints: [entry],
    outfile,
    external: ['@sqlite.org/sqlite-wasm'],
    alias: { '#': './src', 'react-native': 'react-native-web' },
    mainFields: ['module', 'main'],
    resolveExtensions: ['.node.ts', '.web.tsx', '.web.ts', '.tsx', '.ts', '.mjs', '.js', '.json'],
    define: { __DEV__: String(!isRelease) },
    // Some packages still ask for their parts the old way.
    banner: {
      js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
    },
    plugins: [
      {
        name: 'device',
        setup({ onResolve }) {
          onResolve({ filter: /^#\/platform\/\w+$/ }, ({ path }) =>
            device[path] ? { path: `${root}/${device[path]}` } : undefined,
          )
        },
      },
    ],
  })
}
