import { getDocumentAsync } from 'expo-document-picker'
import { deleteFile } from '#/platform/files'
import { makeFormPart } from '#/platform/files/formPart'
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
      appendToForm: (form, fieldName) => form.append(fieldName, makeFormPart(uri, { name, type })),
      release: () => deleteFile(uri),
    }
  })
}
