import {
  deleteAsync,
  documentDirectory,
  downloadAsync,
  EncodingType,
  getInfoAsync,
  makeDirectoryAsync,
  moveAsync,
  readAsStringAsync,
  readDirectoryAsync,
  writeAsStringAsync,
} from 'expo-file-system/legacy'
import { makeFormPart } from './formPart'
import type { Files } from './types'

export const documentsDirectory: Files['documentsDirectory'] = documentDirectory ?? ''

export const getFileInfo: Files['getFileInfo'] = async (uri) => {
  const info = await getInfoAsync(uri)
  return { exists: info.exists, size: info.exists ? info.size : 0 }
}

export const listDirectory: Files['listDirectory'] = async (uri) =>
  (await getInfoAsync(uri)).exists ? readDirectoryAsync(uri) : []

export const createDirectory: Files['createDirectory'] = async (uri) => {
  if (!(await getInfoAsync(uri)).exists) {
    await makeDirectoryAsync(uri, { intermediates: true })
  }
}

export const readFileAsBase64: Files['readFileAsBase64'] = (uri) =>
  readAsStringAsync(uri, { encoding: EncodingType.Base64 })

export const writeFileFromBase64: Files['writeFileFromBase64'] = (uri, data) =>
  writeAsStringAsync(uri, data, { encoding: EncodingType.Base64 })

export const readFileAsText: Files['readFileAsText'] = (uri) => readAsStringAsync(uri)

export const writeFileAsText: Files['writeFileAsText'] = (uri, text) =>
  writeAsStringAsync(uri, text)

export const deleteFile: Files['deleteFile'] = (uri) => deleteAsync(uri, { idempotent: true })

export const downloadFile: Files['downloadFile'] = async (address, uri, headers) => {
  const unfinished = `${uri}.download`
  try {
    const { status } = await downloadAsync(address, unfinished, { headers })
    if (status < 400) await moveAsync({ from: unfinished, to: uri })
    return { status }
  } finally {
    await deleteAsync(unfinished, { idempotent: true })
  }
}

export const getLoadableAddress: Files['getLoadableAddress'] = async (uri) => uri

export const appendFileToForm: Files['appendFileToForm'] = async (form, fieldName, uri, options) =>
  form.append(fieldName, makeFormPart(uri, options))
