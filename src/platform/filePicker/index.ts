import { getDocumentAsync } from 'expo-document-picker'
import type { PickFiles } from './types'

export const pickFiles: PickFiles = async ({ mimeTypes, multiple = false }) => {
  const result = await getDocumentAsync({ type: mimeTypes, multiple, copyToCacheDirectory: true })
  return (result.assets ?? []).map(({ name, mimeType, size, uri }) => {
    const type = mimeType ?? 'application/octet-stream'
    return {
      name,
      mimeType: type,
      size: size ?? null,
      uri,
      // The phone's forms take a local address and stream the file from there.
      appendToForm: (form, fieldName) =>
        form.append(fieldName, { uri, name, type } as unknown as Blob),
    }
  })
}
