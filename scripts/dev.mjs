/**
 * The app with live reload. What people open is one address for the bundler and the local server,
 * as the built app has: a request that the server doesn't know is for the bundler.
 */
import { createServer, request } from 'node:http'
import { connect } from 'node:net'
import { sameOrigin } from './buildApp.mjs'
import { buildParts, rebuildPartsOnChange } from './buildParts.mjs'
import { checkPort, port } from './port.mjs'
import { startServer } from './server.mjs'
import { installPackages, root, start } from './workspace.mjs'

const host = '127.0.0.1'
const appPort = port + 1
const bundlerPort = port + 2

/** What is missing there is missing: the bundler would answer with the app's first page. */
const PATHS_OF_SERVER = /^\/(ombrel|api|accounts|uploads|pictures|samples|p)\//

for (const needed of [port, appPort, bundlerPort]) await checkPort(needed)
await installPackages()
await buildParts()
rebuildPartsOnChange()

start(`${root}/node_modules/.bin/expo`, ['start', '--localhost', '--port', String(bundlerPort)], {
  stdio: ['ignore', 'inherit', 'inherit'],
  // Without CI the bundler watches the files.
  env: { ...sameOrigin, EXPO_PUBLIC_BLOG_ORIGIN: `http://${host}:${port}`, CI: 'false' },
  onEnd: () => process.kill(process.pid, 'SIGTERM'),
})

function forward({ method, url, headers }, body, toPort) {
  return new Promise((resolve, reject) => {
    request({ host, port: toPort, method, path: url, headers }, resolve)
      .once('error', reject)
      .end(body)
  })
}

const proxy = createServer(async (incoming, outgoing) => {
  try {
    const body = Buffer.concat(await incoming.toArray())
    let answer = await forward(incoming, body, port)
    if (answer.statusCode === 404 && !PATHS_OF_SERVER.test(incoming.url)) {
      answer.resume()
      // The bundler fails at the origin "null", which fonts of the reading page are asked for with.
      const { origin: _, ...headers } = incoming.headers
      const { method, url } = incoming
      answer = await forward({ method, url, headers }, body, bundlerPort)
    }
    // The page in which documents are read has no origin, so its fonts need leave to be loaded.
    const leave = incoming.url.startsWith('/fonts/') && { 'access-control-allow-origin': '*' }
    outgoing.writeHead(answer.statusCode, { ...answer.headers, ...leave })
    answer.pipe(outgoing)
  } catch {
    outgoing.writeHead(502).end('The bundler is still starting. Reload in a moment.')
  }
})

// Only the bundler speaks over web sockets: they carry the changed modules.
proxy.on('upgrade', ({ method, url, rawHeaders }, socket, head) => {
  const bundlerSocket = connect(bundlerPort, host, () => {
    const headers = rawHeaders.flatMap((name, index) =>
      index % 2 === 0 ? [`${name}: ${rawHeaders[index + 1]}`] : [],
    )
    bundlerSocket.write(`${[`${method} ${url} HTTP/1.1`, ...headers].join('\r\n')}\r\n\r\n`)
    bundlerSocket.write(head)
    socket.pipe(bundlerSocket).pipe(socket)
  })
  // Either side may go at any time: when a tab is closed, when the bundler restarts.
  bundlerSocket.on('error', () => socket.destroy())
  socket.on('error', () => bundlerSocket.destroy())
})

await startServer()
proxy.listen(appPort, host, () => {
  console.log(`\nWith live reload: http://${host}:${appPort}\n`)
})
