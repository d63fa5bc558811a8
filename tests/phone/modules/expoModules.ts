/*
 * Makes the native side of Expo for one run of the app, on top of a device that holds the state.
 * The functions read and change that device, so a test can prepare it beforehand and look there
 * afterwards at what the app shared, copied or asked for. makeExpo turns the table of plain
 * members into named NativeModule objects, and findModule answers the app's lookups from these,
 * from the silent ones and from the absent ones. What is left on the device is there for the next
 * run too.
 */
import { createHash, randomUUID } from 'node:crypto'
import type { Device } from '../device'
import type { Run } from '../engine'
import { cacheDirectory, makeFileModules, readFile } from './files'
import { findModule } from './findModule'
import { makeNetworkModule } from './network'
import { EventEmitter, NativeModule, SharedObject, SharedRef } from './sharedObject'

/** A new module of Expo's kind gets a row here: its functions and constants. It can `emit` events. */
const makeModules = (device: Device, run: Run, reload: () => void): Record<string, object> => ({
  ExpoSQLite: device.sqlite,
  ExpoFetchModule: makeNetworkModule(device, run),
  ...makeFileModules(device, run),
  ExpoSecureStore: {
    // Only a missing key gives null; a stored empty string comes back as it is.
    getValueWithKeyAsync: async (key: string) => device.secrets.get(key) ?? null,
    // The value comes before the key, the other way round from Map.set.
    setValueWithKeyAsync: async (value: string, key: string) => void device.secrets.set(key, value),
    deleteValueWithKeyAsync: async (key: string) => void device.secrets.delete(key),
  },
  ExpoCrypto: {
    digestStringAsync: async (_algorithm: string, text: string) =>
      createHash('sha256').update(text).digest('hex'),
  },
  ExpoNetwork: {
    getNetworkStateAsync: async () => ({ isConnected: true, isInternetReachable: true }),
  },
  ExpoDevice: {
    brand: device.brand,
    isDevice: true,
    modelName: 'Phone',
    deviceType: 1,
    osName: 'Android',
    osVersion: '14',
  },
  ExpoClipboard: {
    // The clipboard holds either text or a picture, since each setter replaces the whole object.
    // After a picture was copied, this is false and getStringAsync gives an empty string.
    hasStringAsync: async () => device.clipboard.text !== undefined,
    getStringAsync: async () => device.clipboard.text ?? '',
    async setStringAsync(text: string) {
      device.clipboard = { text }
      return true
    },
    async setImageAsync(base64: string) {
      device.clipboard = { picture: Buffer.from(base64, 'base64') }
    },
  },
  ExpoDocumentPicker: {
    /** Files of other types stand there in grey. */
    async getDocumentAsync({ type }: { type: string[] }) {
      const files = device.filesToPick.splice(0).filter(({ mimeType }) => type.includes(mimeType))
      const assets = files.map(({ name, mimeType, content }) => {
        // The random name keeps two picked files of the same name apart. The app reads the content
        // through this URI, while the real name travels only in the answer.
        const uri = `${cacheDirectory}${randomUUID()}`
        device.files.set(uri, content)
        return { name, mimeType, size: content.length, uri }
      })
      return { assets }
    },
  },
  ExpoMediaLibrary: { MediaType: {}, SortBy: {} },
  ExpoMediaLibraryNext: {
    Query: SharedObject,
    Album: SharedObject,
    // Looks at the device at each request, so a test can change the permission between two of
    // them.
    requestPermissionsAsync: async () => ({
      status: device.mayAddPhotos ? 'granted' : 'denied',
    }),
    Asset: class extends SharedObject {
      /**
       * Takes the content at this moment, so deleting the file later doesn't lose the photo. If
       * there is no such file, readFile throws and the app gets a rejected promise.
       */
      static create = async (uri: string) => void device.photos.push(readFile(device, uri))
    },
  },
  ExpoSharing: {
    // Keeps the content beside the URI, because the app may delete the file once it is shared.
    shareAsync: async (uri: string, { mimeType }: { mimeType?: string }) =>
      void device.shared.push({ uri, content: readFile(device, uri), mimeType }),
  },
  ExpoApplication: {
    applicationId: 'app.ombrel',
    nativeApplicationVersion: '1.0.0',
    nativeBuildVersion: '1',
    androidId: 'made-up',
  },
  // It only has events; `Phone.pressVolumeKey` sends them.
  VolumeKeys: {},
  StartLink: { forget: () => void (device.startLink = null) },
  ExponentConstants: { manifest: '{}' },
  // `Phone.tapNotification` sends its event.
  ExpoNotificationsEmitter: {
    // Gives the same notification at every call until the app clears it.
    getLastNotificationResponse: () => device.tappedNotification,
    clearLastNotificationResponse: () => void (device.tappedNotification = null),
  },
  ExpoUpdates: {
    isEnabled: true,
    channel: 'production',
    checkForUpdateAsync: async () => ({ isAvailable: device.hasUpdate }),
    fetchUpdateAsync: async () => ({ isNew: device.hasUpdate }),
    // Restarting is up to the caller of makeExpo, here and in reloadAppAsync below.
    reload: async () => reload(),
  },
  ExpoWebBrowser: {
    async openBrowserAsync(url: string) {
      // Nothing opens: the request is only noted, in the order in which the app made it.
      device.asked.push(['browser above the app', url])
      return { type: 'opened' }
    },
  },
  ExpoStoreReview: { requestReview: async () => void device.asked.push(['store']) },
  ExpoAlternateAppIcons: { supportsAlternateIcons: true },
  ExpoFontLoader: { getLoadedFonts: () => [] },
})

/**
 * The keys are lists of names and the values are reasons for the reader. A key may span several
 * lines because findModule splits it at any run of whitespace.
 */
const SILENT = {
  'ExpoHaptics ExpoKeepAwake ExpoNavigationBar ExpoScreenOrientation': 'they give no answers',
  'ExpoAsset ExpoLinearGradient': 'nothing is drawn',
  ExpoCryptoAES: 'comes with its package; the app never calls it',
  [`ExpoPushTokenManager NotificationsServerRegistrationModule ExpoTopicSubscriptionModule
    ExpoNotificationPresenter ExpoNotificationChannelManager ExpoNotificationChannelGroupManager
    ExpoBadgeModule ExpoNotificationScheduler ExpoNotificationCategoriesModule
    ExpoBackgroundNotificationTasksModule ExpoNotificationsHandlerModule
    ExpoNotificationPermissionsModule`]:
    'this phone gets no push token, and shows no notifications itself',
}

/** Of development builds, and of old versions. */
const ABSENT = /NativeModulesProxy|DevLauncher|ExpoGo|Devtools/i

/** The native side of Expo, which the app finds in one global object. */
export function makeExpo(device: Device, run: Run, reload: () => void) {
  const madeUp = Object.fromEntries(
    Object.entries(makeModules(device, run, reload)).map(([name, members]) => {
      // Members that already are a NativeModule stay the same object. Others are copied onto a new
      // one, which gives them its events. The copy takes values as they are now: `brand` is fixed
      // for this run, whereas the functions look at the device when they are called.
      const module =
        members instanceof NativeModule ? members : Object.assign(new NativeModule(), members)
      // Without its name, a library takes the module for one of the older kind.
      return [name, Object.assign(module, { __expo_module_name__: name }) as NativeModule]
    }),
  )
  // `madeUp` has the final modules, not the bare table, so what a lookup finds already has its
  // name and can emit.
  const lists = { madeUp, silent: SILENT, absent: ABSENT, file: 'expoModules.ts' }
  const find = findModule(lists, device.onError)
  return {
    modules: new Proxy(madeUp, { get: (_, name) => typeof name === 'string' && find(name) }),
    EventEmitter,
    NativeModule,
    SharedObject,
    SharedRef,
    getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    uuidv4: () => randomUUID(),
    reloadAppAsync: async () => reload(),
  }
}
