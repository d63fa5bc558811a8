let folder: string | undefined

/** Where the device keeps what outlives the app. */
export function getFolder(): string {
  if (!folder) {
    throw new Error('The device is not switched on yet')
  }
  return folder
}

export function setFolder(path: string): void {
  folder = path
}
