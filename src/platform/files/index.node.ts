/*
 * Carries out the file operations on the `files` map and the `folders` set of `nodeDevice` instead
 * of a disk. A file is an address with its bytes, a folder an address without its final slash.
 * Contents are read through `read` and stored through `write`, which throw when the file or the
 * folder around it is missing. Listing and deleting work by comparing the beginnings of addresses.
 */
import { nodeDevice } from '#/platform/nodeDevice'
import { base64ToBytes, bytesToBase64 } from './base64'
import type { Files } from './types'

const { files, folders } = nodeDevice

export const documentsDirectory: Files['documentsDirectory'] = 'file:///documents/'
export const cacheDirectory: Files['cacheDirectory'] = `${documentsDirectory}cache/`

const withoutFinalSlash = (uri: string) => uri.replace(/\/+$/, '')

function read(uri: string): Uint8Array {
  const bytes = files.get(uri)
  if (!bytes) throw new Error(`No such file: ${uri}`)
  return bytes
}

function write(uri: string, bytes: Uint8Array) {
  const folder = uri.slice(0, uri.lastIndexOf('/'))
  if (folder !== withoutFinalSlash(documentsDirectory) && !folders.has(folder)) {
    throw new Error(`No such folder: ${folder}`)
  }
  files.set(uri, bytes)
}

export const getFileInfo: Files['getFileInfo'] = async (uri) => ({
  exists: files.has(uri) || folders.has(withoutFinalSlash(uri)),
  size: files.get(uri)?.length ?? 0,
})

export const listDirectory: Files['listDirectory'] = async (uri) => {
  const start = `${withoutFinalSlash(uri)}/`
  // Deeper entries repeat a name: the folder "cache" and a file "cache/a.txt" both give "cache"
  // when the documents folder is listed, so the set below keeps one.
  const below = [...files.keys(), ...folders].filter((path) => path.startsWith(start))
  return [...new Set(below.map((path) => path.slice(start.length).split('/')[0]!))]
}

export const createDirectory: Files['createDirectory'] = async (uri) => {
  const names = withoutFinalSlash(uri).slice(documentsDirectory.length).split('/')
  names.forEach((_, index) => {
    folders.add(documentsDirectory + names.slice(0, index + 1).join('/'))
  })
}

export const readFileAsBase64: Files['readFileAsBase64'] = async (uri) => bytesToBase64(read(uri))

export const writeFileFromBase64: Files['writeFileFromBase64'] = async (uri, data) =>
  write(uri, base64ToBytes(data))

export const writeFileAsText: Files['writeFileAsText'] = async (uri, text) =>
  write(uri, new TextEncoder().encode(text))

export const appendTextToFile: Files['appendTextToFile'] = async (uri, text) =>
  writeFileAsText(uri, (files.has(uri) ? new TextDecoder().decode(read(uri)) : '') + text)

export const deleteFile: Files['deleteFile'] = async (uri) => {
  const path = withoutFinalSlash(uri)
  for (const entries of [files, folders]) {
    // The keys are copied before anything is deleted. The slash in the comparison keeps the
    // deletion of "a" from taking "ab" along.
    for (const entry of [...entries.keys()]) {
      if (entry === path || entry.startsWith(`${path}/`)) entries.delete(entry)
    }
  }
}

export const downloadFile: Files['downloadFile'] = async (address, uri, headers) => {
  const response = await fetch(address, { headers })
  // The body is read to its end before `write` is called, so a connection that breaks midway
  // leaves what was under `uri` as it was.
  if (response.status < 400) write(uri, new Uint8Array(await response.arrayBuffer()))
  return { status: response.status }
}

export const putFile: Files['putFile'] = async (uri, address, type) => {
  const content = await (await fetch(uri)).blob()
  // The slice spans the whole content and serves only to give the blob its type.
  const body = content.slice(0, content.size, type)
  return fetch(address, { method: 'PUT', headers: { 'Content-Type': type }, body })
}

export const getLoadableAddress: Files['getLoadableAddress'] = async (uri) =>
  `data:;base64,${bytesToBase64(read(uri))}`

export const appendFileToForm: Files['appendFileToForm'] = async (form, fieldName, uri, options) =>
  form.append(fieldName, new Blob([read(uri).slice()], { type: options.type }), options.name)
