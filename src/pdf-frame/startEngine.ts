import { readEngineFile } from '#/pdf-frame/reading'

/** The page's first script, so that the engine gets ready while the other is read. */

export interface StartedEngine {
  worker: Worker
  failure: Promise<ErrorEvent>
}

async function startEngine(): Promise<StartedEngine> {
  // As a part of the page it would be handed on and parsed with it, which takes longer than to ask for it.
  const script = new Blob([await readEngineFile('worker.js')], { type: 'text/javascript' })
  // A frame without an origin can start no module worker, and none from an address.
  const worker = new Worker(URL.createObjectURL(script))
  return { worker, failure: new Promise((resolve) => (worker.onerror = resolve)) }
}

Object.assign(window, { startedEngine: startEngine() })
