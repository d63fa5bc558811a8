import { isUtf8 } from 'node:buffer'
import { posix } from 'node:path'
import { unzipSync } from 'fflate'
import { decodeText } from '../saving/decodeText'
import { UnreadableFileError } from '../saving/UnreadableFileError'

/** A small file can unpack to more than the machine holds. */
const UNPACKED_SIZE_LIMIT = 500_000_000

/** The files of a book, by their paths inside it. */
export class BookArchive {
  private readonly files = new Map<string, Uint8Array>()
  private readonly pathsByLooseName = new Map<string, string>()
  /** Nothing where several files have the name. */
  private readonly pathsByBareName = new Map<string, string | undefined>()

  /** @throws UnreadableFileError */
  constructor(bytes: Uint8Array) {
    for (const [name, content] of Object.entries(unpack(bytes, listNames(bytes)))) {
      const path = posix.normalize(readName(name).replaceAll('\\', '/')).replace(/^\//, '')
      if (!path.endsWith('/')) {
        this.files.set(path, content)
        this.pathsByLooseName.set(loosen(path), path)
        const bare = loosen(posix.basename(path))
        this.pathsByBareName.set(bare, this.pathsByBareName.has(bare) ? undefined : path)
      }
    }
  }

  get paths(): string[] {
    return [...this.files.keys()]
  }

  bytesOf(path: string): Uint8Array {
    return this.files.get(path) ?? new Uint8Array()
  }

  textOf(path: string): string {
    const bytes = Buffer.from(this.bytesOf(path))
    // Many books were turned into UTF-8 and still name the encoding that they had before.
    return decodeText(bytes, isUtf8(bytes) ? 'utf-8' : undefined)
  }

  /** The file that a reference in the file `from` means, if the book has it. */
  find(reference: string, from = ''): string | undefined {
    const written = reference.trim().replaceAll('\\', '/')
    const folder = written.startsWith('/') ? '' : posix.dirname(from)
    const decoded = decodePath(written.replace(/[?#].*/s, ''))
    for (const name of [decoded, written]) {
      const path = posix.join('/', folder, name).slice(1)
      const found = this.files.has(path) ? path : this.pathsByLooseName.get(loosen(path))
      if (found) {
        return found
      }
    }
    // Some makers get the folder wrong.
    const isInside = from !== '' && !/^([\w+.-]+:|\/\/)/.test(written)
    return isInside ? this.pathsByBareName.get(loosen(posix.basename(decoded))) : undefined
  }
}

/** How the file `from` refers to the file at `path`. */
export function referenceTo(path: string, from: string): string {
  const relative = posix.relative(`/${posix.dirname(from)}`, `/${path}`)
  return relative.split('/').map(encodeURIComponent).join('/')
}

/** Some books hold a bare "%" in their references. */
export function decodePath(reference: string): string {
  try {
    return decodeURIComponent(reference)
  } catch {
    return reference
  }
}

/** Books are made on systems that ignore the case of names, or store accents apart. */
const loosen = (path: string): string => path.normalize('NFC').toLowerCase()

/** Names in a book are UTF-8, also where the archive does not say so and they came as Latin-1. */
function readName(name: string): string {
  const bytes = Buffer.from(name, 'latin1')
  return bytes.toString('latin1') === name && isUtf8(bytes) ? bytes.toString() : name
}

function listNames(bytes: Uint8Array): string[] {
  const names: string[] = []
  let size = 0
  try {
    unzipSync(bytes, {
      filter: ({ name, originalSize }) => {
        names.push(name)
        size += originalSize
        return false
      },
    })
  } catch (error) {
    throw new UnreadableFileError('The book is damaged or cut short.', { cause: error })
  }
  if (size > UNPACKED_SIZE_LIMIT) {
    throw new UnreadableFileError('The book is too large.')
  }
  return names
}

/** A damaged file is found by halving and left out; whoever looks for it says that it is missing. */
function unpack(bytes: Uint8Array, names: string[]): Record<string, Uint8Array> {
  const wanted = new Set(names)
  try {
    return unzipSync(bytes, { filter: ({ name }) => wanted.has(name) })
  } catch {
    const half = Math.floor(names.length / 2)
    return half === 0
      ? {}
      : { ...unpack(bytes, names.slice(0, half)), ...unpack(bytes, names.slice(half)) }
  }
}
