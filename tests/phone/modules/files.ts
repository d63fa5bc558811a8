/*
 * Gives the app both of Expo's file interfaces over one map on the device, from URI to content, so
 * what one writes the other can read. Folders are not stored: they show only in the beginnings of
 * the URIs. Reading goes through readFile, which also serves files packaged with the app, and
 * requests go through the device's fetch, tied to the current run.
 */
import { readFileSync } from 'node:fs'
import type { Device } from '../device'
import type { Run } from '../engine'
import { SharedObject } from './sharedObject'

const documentDirectory = 'file:///data/files/'
export const cacheDirectory = 'file:///data/cache/'

interface Encoded {
  encoding?: 'utf8' | 'base64'
  append?: boolean
  position?: number
  length?: number
}

interface Sending {
  httpMethod?: string
  headers?: Record<string, string>
}

const withoutEndSlash = (uri: string) => uri.replace(/\/+$/, '')

export function readFile({ files }: Device, uri: string): Buffer {
  const [, packaged] = /^asset:\/\/\/(.+)/.exec(uri) ?? []
  if (packaged) return readFileSync(new URL(`../../../public/${packaged}`, import.meta.url))
  const content = files.get(uri)
  if (!content) throw new Error(`No such file: ${uri}`)
  return content
}

/** The two modules behind Expo's files, the older and the newer. Any folder is taken to exist. */
export function makeFileModules(device: Device, run: Run) {
  const { files } = device
  // The slash after the folder keeps "a" from matching "ab/x". Files at any depth below are
  // included.
  const getFilesIn = (uri: string) =>
    [...files.keys()].filter((file) => file.startsWith(`${withoutEndSlash(uri)}/`))

  class FileOrFolder extends SharedObject {
    constructor(readonly uri: string) {
      super()
    }
    validatePath() {}
    get exists() {
      return files.has(this.uri)
    }
    async bytes() {
      return new Uint8Array(readFile(device, this.uri))
    }
  }

  class FileSystemUploadTask extends SharedObject {
    async start(address: string, { uri }: FileOrFolder, { httpMethod, headers }: Sending) {
      const body = new Uint8Array(readFile(device, uri))
      // Once the run has ended, this promise stays open, so the upload's code doesn't go on in an
      // app that is gone.
      const answer = await run.answer(device.fetch(address, { method: httpMethod, headers, body }))
      return {
        status: answer.status,
        headers: Object.fromEntries(answer.headers),
        body: await answer.text(),
      }
    }
  }

  return {
    ExponentFileSystem: {
      documentDirectory,
      cacheDirectory,
      async getInfoAsync(uri: string) {
        const content = files.get(withoutEndSlash(uri))
        // Only a name that ends in an extension can be missing: "notes" passes as a folder,
        // "notes.json" needs an entry in the map.
        const isFolder = !/\.\w+$/.test(uri)
        return { exists: content !== undefined || isFolder, size: content?.length ?? 0 }
      },
      async makeDirectoryAsync() {},
      readDirectoryAsync: async (uri: string) =>
        getFilesIn(uri).map((file) => file.slice(withoutEndSlash(uri).length + 1)),
      async writeAsStringAsync(uri: string, content: string, { encoding, append }: Encoded) {
        // Without `append`, or when there is no file yet, writing starts from nothing and so
        // replaces what was there.
        const before = (append && files.get(uri)) || Buffer.alloc(0)
        files.set(uri, Buffer.concat([before, Buffer.from(content, encoding)]))
      },
      // Position and length count bytes, not characters, and the cut is made before decoding:
      // position 2 and length 3 read bytes 2 to 4. Without a length it reads to the end.
      readAsStringAsync: async (uri: string, { encoding, position = 0, length }: Encoded) =>
        readFile(device, uri).toString(encoding, position, length && position + length),
      async copyAsync({ from, to }: { from: string; to: string }) {
        files.set(to, readFile(device, from))
      },
      async moveAsync({ from, to }: { from: string; to: string }) {
        // Reads before it deletes, so moving a missing file throws and leaves the map as it was.
        files.set(to, readFile(device, from))
        files.delete(from)
      },
      async deleteAsync(uri: string) {
        // Removes the file itself and everything below it. A URI that leads to nothing is no
        // error.
        for (const file of [uri, ...getFilesIn(uri)]) files.delete(file)
      },
    },
    FileSystem: {
      documentDirectory,
      cacheDirectory,
      FileSystemDirectory: FileOrFolder,
      FileSystemFile: FileOrFolder,
      FileSystemUploadTask,
      FileSystemDownloadTask: SharedObject,
      info(uri: string) {
        // As a device does, it takes two slashes for one.
        const path = uri.replace(/(?<!:\/?)\/{2,}/g, '/')
        return { exists: files.has(path) || device.sqlite.has(path) }
      },
      async downloadFileAsync(address: string, { uri }: FileOrFolder, options?: Sending) {
        const answer = await run.answer(device.fetch(address, { headers: options?.headers }))
        // Throws before anything is stored, so the body of an error answer doesn't end up as the
        // file.
        if (!answer.ok) throw new Error(`response has status: ${answer.status}`)
        files.set(uri, Buffer.from(await answer.arrayBuffer()))
        return uri
      },
    },
  }
}
