/*
 * Carries out the file operations on a phone with Expo's file system. Most calls go to its older
 * functions, while downloads, uploads and form parts use the newer `File`. A download is written
 * beside its target and moved there once complete, whereas a `data:` address is decoded and
 * written directly. Failed HTTP answers come back as a status, other failures as errors.
 */
import { File } from 'expo-file-system'
import {
  copyAsync,
  deleteAsync,
  documentDirectory,
  EncodingType,
  getInfoAsync,
  makeDirectoryAsync,
  moveAsync,
  readAsStringAsync,
  readDirectoryAsync,
  cacheDirectory as systemCacheDirectory,
  writeAsStringAsync,
} from 'expo-file-system/legacy'
import { makeFormPart } from './formPart'
import type { Files } from './types'

export const documentsDirectory: Files['documentsDirectory'] = documentDirectory ?? ''
export const cacheDirectory: Files['cacheDirectory'] = systemCacheDirectory ?? ''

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

/**
 * The older function takes a length instead of an end: 100 to 250 reads 150 bytes from position
 * 100. The answer is in Base64.
 */
export const readFileRange: Files['readFileRange'] = (uri, begin, end) =>
  readAsStringAsync(uri, { encoding: EncodingType.Base64, position: begin, length: end - begin })

export const readPackagedFileAsText: Files['readPackagedFileAsText'] = (path) =>
  readAsStringAsync(`asset:///${path}`)

export const readPackagedRange: Files['readPackagedRange'] = (path, begin, end) =>
  readFileRange(`asset:///${path}`, begin, end)

export const copyFileWithAppendix: Files['copyFileWithAppendix'] = async (from, to, appendix) => {
  // The copy has to come first, since the appendix is added to whatever lies under `to`. With the
  // Base64 encoding it is bytes that are appended, not the letters of the text.
  await copyAsync({ from, to })
  await writeAsStringAsync(to, appendix, { encoding: EncodingType.Base64, append: true })
}

export const writeFileFromBase64: Files['writeFileFromBase64'] = (uri, data) =>
  writeAsStringAsync(uri, data, { encoding: EncodingType.Base64 })

export const writeFileAsText: Files['writeFileAsText'] = (uri, text) =>
  writeAsStringAsync(uri, text)

export const appendTextToFile: Files['appendTextToFile'] = (uri, text) =>
  writeAsStringAsync(uri, text, { append: true })

export const deleteFile: Files['deleteFile'] = (uri) => deleteAsync(uri, { idempotent: true })

/** The phone's HTTP client knows no such address. */
function writeDataAddress(address: string, uri: string): Promise<void> {
  // In "data:text/plain;base64,SGk=" the comma is at 22, the part before it ends with ";base64",
  // and "SGk=" is written as the bytes of "Hi". Without that mark, as in "data:,a%20b", the text
  // "a b" is written. Percent signs are decoded in both cases, as Base64 may have its "=" written
  // as "%3D".
  const comma = address.indexOf(',')
  const content = decodeURIComponent(address.slice(comma + 1))
  const isBase64 = address.slice(0, comma).endsWith(';base64')
  return (isBase64 ? writeFileFromBase64 : writeFileAsText)(uri, content)
}

/**
 * Characters outside the allowed set are escaped, so "é" is sent as "%C3%A9". The percent sign is
 * in the set, which keeps an address that is already escaped from being escaped twice.
 */
export const downloadFile: Files['downloadFile'] = async (address, uri, headers) => {
  if (address.startsWith('data:')) {
    await writeDataAddress(address, uri)
    return { status: 200 }
  }
  const unfinished = `${uri}.download`
  // Stricter than browsers about what an address may hold as it is.
  const encodedAddress = address.replace(/[^\w\-.~:/?#@!$&'()*+,;=%]/gu, encodeURIComponent)
  try {
    // The older way to download never answers when the connection breaks off midway.
    await File.downloadFileAsync(encodedAddress, new File(unfinished), {
      headers,
      idempotent: true,
    })
    // Only now does anything appear under `uri`; until here the bytes lie under the name ending in
    // ".download".
    await moveAsync({ from: unfinished, to: uri })
    return { status: 200 }
  } catch (error) {
    // An HTTP failure arrives as an error with the status in its text: "response has status: 404"
    // becomes `{ status: 404 }`. An error without a status, such as a lost connection, is thrown
    // on.
    const [, status] = /response has status: (\d+)/.exec(String(error)) ?? []
    if (!status) throw error
    return { status: Number(status) }
  } finally {
    // Also runs after a success, when the file has been moved away, so a missing one must be no
    // error.
    await deleteAsync(unfinished, { idempotent: true })
  }
}

export const putFile: Files['putFile'] = async (uri, address, type) => {
  const { status, headers, body } = await new File(uri).upload(address, {
    httpMethod: 'PUT',
    headers: { 'Content-Type': type },
  })
  // By the fetch standard a response such as 204 may have no body, not even an empty text, so an
  // empty one becomes null.
  return new Response(body || null, { status, headers })
}

export const getLoadableAddress: Files['getLoadableAddress'] = async (uri) => uri

export const appendFileToForm: Files['appendFileToForm'] = async (form, fieldName, uri, options) =>
  form.append(fieldName, makeFormPart(uri, options))
