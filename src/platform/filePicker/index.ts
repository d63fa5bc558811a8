/*
 * Shows the system's picker and has each file copied to the cache; `release` deletes that copy. A
 * cancelled pick has no assets and gives an empty list.
 */
import { getDocumentAsync } from 'expo-document-picker'
import { deleteFile } from '#/platform/files'
import type { PickFiles } from './types'

export const pickFiles: PickFiles = async ({ mimeTypes, multiple = false }) => {
  const result = await getDocumentAsync({ type: mimeTypes, multiple, copyToCacheDirectory: true })
  return (result.assets ?? []).map(({ name, mimeType, size, uri }) => ({
    name,
    mimeType: mimeType ?? 'application/octet-stream',
    size: size ?? null,
    uri,
    release: () => deleteFile(uri),
  }))
}
