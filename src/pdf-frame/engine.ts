import {
  GlobalWorkerOptions,
  getDocument,
  PasswordResponses,
  PDFDataRangeTransport,
  type PDFDocumentProxy,
  VerbosityLevel,
} from 'pdfjs-dist/legacy/build/pdf.mjs'
import { gate } from '#/pdf-frame/gate'
import { read, readEngineFile } from '#/pdf-frame/reading'
import type { StartedEngine } from '#/pdf-frame/startEngine'

declare const startedEngine: Promise<StartedEngine>

/** Up to this size, one transfer is quicker than the many small ones. */
const LARGEST_WHOLE_FILE = 5_000_000
/** Small, because the records of the pages may lie all over the file. */
const RANGE_SIZE = 8192
/** What describes the whole file mostly lies at its two ends. */
const SIZE_OF_END = 8 * RANGE_SIZE

class CMapReaderFactory {
  async fetch({ name }: { name: string }) {
    return { cMapData: await readEngineFile(`cmaps/${name}.bcmap`), isCompressed: true }
  }
}

const makeFactory = (folder: string) =>
  class {
    fetch = ({ filename }: { filename: string }) => readEngineFile(`${folder}/${filename}`)
  }

class FileRanges extends PDFDataRangeTransport {
  override requestDataRange(begin: number, end: number): void {
    read('readFile', begin, this.getEndOfAnswer(begin, end)).then(
      (bytes) => this.onDataRange(begin, bytes),
      () => {
        // The app knows that its read failed, and puts a message in the place of this page.
      },
    )
  }

  /** The engine also takes more than it asked for, which spares it the next questions. */
  private getEndOfAnswer(begin: number, end: number): number {
    if (begin === 0) {
      return Math.max(end, SIZE_OF_END)
    }
    return begin >= this.length - SIZE_OF_END ? this.length : end
  }
}

let tryPassword: ((password: string) => void) | undefined

export const givePassword = (password: string): void => tryPassword?.(password)

export async function loadPdf(fileSize: number): Promise<PDFDocumentProxy> {
  const [engine, data] = await Promise.all([
    startedEngine,
    fileSize <= LARGEST_WHOLE_FILE ? read('readFile', 0, fileSize) : undefined,
  ])
  GlobalWorkerOptions.workerPort = engine.worker
  const task = getDocument({
    ...(data ? { data } : { range: new FileRanges(fileSize, null) }),
    rangeChunkSize: RANGE_SIZE,
    disableAutoFetch: true,
    disableStream: true,
    isEvalSupported: false,
    useWorkerFetch: false,
    CMapReaderFactory,
    StandardFontDataFactory: makeFactory('standard_fonts'),
    WasmFactory: makeFactory('wasm'),
    // A phone has few of the fonts that PDFs count on, and puts wider ones in their place.
    useSystemFonts: false,
    verbosity: VerbosityLevel.ERRORS,
  })
  task.onPassword = (retry: (password: string) => void, reason: number) => {
    tryPassword = retry
    void gate.emit('password-needed', { wasWrong: reason === PasswordResponses.INCORRECT_PASSWORD })
  }
  return new Promise((resolve, reject) => {
    void engine.failure.then(({ message }) => reject(new Error(`The engine failed: ${message}`)))
    task.promise.then(resolve, reject)
  })
}
