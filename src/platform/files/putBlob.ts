import type { Files } from './types'

/** For where a blob only points at its file. */
export const putBlob: Files['putFile'] = async (uri, address, type) => {
  const content = await (await fetch(uri)).blob()
  const body = content.slice(0, content.size, type)
  return fetch(address, { method: 'PUT', headers: { 'Content-Type': type }, body })
}
