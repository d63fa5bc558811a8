import type { ServerContext } from '../serverContext'

/**
 * Pictures and links in the library name the server's address. When it comes back on another port,
 * they move with it, and apps are told of the changed documents.
 */
export function moveToAddress(server: ServerContext): void {
  const before = server.store.table<string>('server').get('address')
  if (before === server.address) {
    return
  }
  if (before) {
    const move = <T>(value: T): T | undefined => {
      const text = JSON.stringify(value)
      const moved = text.replaceAll(`${before}/`, `${server.address}/`)
      return moved === text ? undefined : JSON.parse(moved)
    }
    for (const accountId of server.accounts.all.keys()) {
      const library = server.libraryOf(accountId)
      library.change((draft) => {
        for (const { value } of library.documents.values()) {
          const moved = move(value)
          if (moved) {
            draft.putDocument(moved)
          }
        }
        for (const { value } of library.contents.values()) {
          const moved = move(value)
          if (moved) {
            draft.putContent(moved)
          }
        }
        for (const [name, value] of Object.entries(library.state)) {
          const moved = move(value)
          if (moved !== undefined) {
            draft.putMember(name, moved)
          }
        }
      })
    }
  }
  server.store.write([['server', 'address', server.address]])
}
