/*
 * Builds the object through which the app reaches Expo's native modules, with files and secrets
 * kept in memory. makeExpo waits for the SQLite module, puts it in a table with the others, and
 * returns a proxy that passes a module through makeSilentModule at its first lookup and gives the
 * same result from then on. The secrets sit in the caller's map and can outlast one call of
 * makeExpo, while the files start empty with each call.
 */
import { createHash, randomUUID } from 'node:crypto'
import { makeNetworkModule } from './networkModule'
import { EventEmitter, NativeModule, SharedObject, SharedRef } from './sharedObject'
import { makeSilentModule } from './silentModule'
import { makeSqliteModule } from './sqliteModule'

export interface ExpoOptions {
  serverAddress: string
  /** What the phone keeps behind its lock. */
  secrets: Map<string, string>
}

const documentDirectory = 'file:///data/files/'

class FileOrFolder extends SharedObject {
  constructor(readonly uri: string) {
    super()
  }
  validatePath() {}
}

const withoutEndSlash = (uri: string) => uri.replace(/\/+$/, '')

function makeFilesModule() {
  const files = new Map<string, string>()
  return {
    documentDirectory,
    cacheDirectory: 'file:///data/cache/',
    async getInfoAsync(uri: string) {
      const content = files.get(withoutEndSlash(uri))
      const isFolder = !/\.\w+$/.test(uri)
      return { exists: content !== undefined || isFolder, size: content?.length ?? 0 }
    },
    async makeDirectoryAsync() {},
    async readDirectoryAsync(uri: string) {
      // The slash at the end keeps a folder "a" from listing the files of "ab". Files in deeper
      // folders are listed too, with their path from here, such as "sub/x.txt".
      const folder = `${withoutEndSlash(uri)}/`
      return [...files.keys()]
        .filter((file) => file.startsWith(folder))
        .map((file) => file.slice(folder.length))
    },
    async writeAsStringAsync(uri: string, content: string) {
      files.set(uri, content)
    },
    readAsStringAsync: async (uri: string) => files.get(uri),
    async deleteAsync(uri: string) {
      files.delete(uri)
    },
  }
}

/** The native side of Expo, which the app finds in one global object. */
export async function makeExpo({ serverAddress, secrets }: ExpoOptions) {
  const sqlite = await makeSqliteModule()
  const modules: Record<string, object> = {
    ExpoSQLite: sqlite,
    ExpoFetchModule: makeNetworkModule(serverAddress),
    ExponentFileSystem: makeFilesModule(),
    FileSystem: {
      documentDirectory,
      FileSystemDirectory: FileOrFolder,
      FileSystemFile: FileOrFolder,
      info: (uri: string) => ({ exists: sqlite.has(uri) }),
    },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
      async setValueWithKeyAsync(value: string, key: string) {
        secrets.set(key, value)
      },
      async deleteValueWithKeyAsync(key: string) {
        secrets.delete(key)
      },
    },
    ExpoCrypto: {
      digestStringAsync: async (_algorithm: string, text: string) =>
        createHash('sha256').update(text).digest('hex'),
    },
    ExpoNetwork: {
      getNetworkStateAsync: async () => ({ isConnected: true, isInternetReachable: true }),
    },
    ExpoDevice: {
      brand: 'Phone',
      modelName: 'Phone',
      deviceType: 1,
      osName: 'Android',
      osVersion: '14',
    },
    ExponentConstants: { manifest: '{}' },
    ExpoFontLoader: { getLoadedFonts: () => [] },
    ExpoLinking: { getLinkingURL: () => null },
  }

  // Keeps what each lookup made, so that the app gets one and the same object for a name however
  // often it asks.
  const started = new Map<string, object>()

  return {
    modules: new Proxy(modules, {
      get(_target, name) {
        // Only development builds have these.
        if (typeof name === 'symbol' || /Updates|DevLauncher|ExpoGo|Devtools/i.test(name)) return
        // A name outside the table is passed on as undefined and still yields a module, so a
        // lookup here doesn't fail for an unknown one.
        if (!started.has(name)) started.set(name, makeSilentModule(modules[name]))
        return started.get(name)
      },
    }),
    EventEmitter,
    NativeModule,
    SharedObject,
    SharedRef,
    getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    uuidv4: () => randomUUID(),
  }
}
