/**
 * A service worker. An audio element can't send headers, so its requests for speech are sent from
 * here, with those that the page gives for that very address. Nothing is kept.
 */

interface Client {
  postMessage(message: unknown, ports: MessagePort[]): void
}

interface WorkerScope {
  skipWaiting(): void
  clients: { claim(): Promise<void>; get(id: string): Promise<Client | undefined> }
  oninstall(event: { addRoutes?(routes: unknown[]): Promise<void> }): void
  onmessage(event: { waitUntil(work: Promise<void>): void }): void
  onfetch(event: {
    request: Request
    clientId: string
    respondWith(response: Promise<Response>): void
  }): void
}

const worker = self as unknown as WorkerScope

worker.oninstall = (event) => {
  worker.skipWaiting()
  // Where the browser knows routes, no other request has to wait for this worker to start.
  event
    .addRoutes?.([
      { condition: { requestDestination: 'audio' }, source: 'fetch-event' },
      { condition: { urlPattern: {} }, source: 'network' },
    ])
    .catch(() => {})
}

worker.onmessage = (event) => event.waitUntil(worker.clients.claim())

worker.onfetch = (event) => {
  const { request, clientId } = event
  if (request.destination === 'audio' && request.url.includes('/tts_stream')) {
    event.respondWith(fetchWithHeaders(request, clientId))
  }
}

async function fetchWithHeaders({ url, headers }: Request, clientId: string): Promise<Response> {
  const client = await worker.clients.get(clientId)
  if (!client) {
    return Response.error()
  }
  const { port1, port2 } = new MessageChannel()
  client.postMessage(url, [port2])
  const { data } = await new Promise<MessageEvent>((resolve) => {
    port1.onmessage = resolve
  })
  const range = headers.get('range')
  return fetch(url, { headers: { ...data, ...(range && { range }) }, cache: 'no-store' })
}

export {}
