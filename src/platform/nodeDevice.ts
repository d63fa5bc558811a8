/**
 * What a device keeps while no app runs, for tests in Node. It outlives the modules, so a test can
 * load them anew and find its data again, like a restarted app.
 */
interface NodeDevice {
  databases: Map<string, unknown>
  texts: Map<string, Map<string, string>>
  files: Map<string, Uint8Array>
  folders: Set<string>
}

const KEY = Symbol.for('ombrel.nodeDevice')
const holder = globalThis as unknown as { [KEY]?: NodeDevice }

holder[KEY] ??= { databases: new Map(), texts: new Map(), files: new Map(), folders: new Set() }

export const nodeDevice: NodeDevice = holder[KEY]

/** A device on which the app was never installed. */
export function wipeNodeDevice() {
  for (const part of Object.values(nodeDevice) as { clear(): void }[]) part.clear()
}
