import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'

/** A web site of its own, for what is saved from there. */
export async function serveSite(
  answer: RequestListener,
): Promise<{ address: string; close: () => void }> {
  const site = createServer(answer)
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve))
  return {
    address: `http://127.0.0.1:${(site.address() as AddressInfo).port}`,
    close() {
      site.close()
      site.closeAllConnections()
    },
  }
}
