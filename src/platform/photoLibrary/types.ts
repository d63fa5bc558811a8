/** The device's own collection of pictures. */
export interface PhotoLibrary {
  /** Asks the person where the device wants it. False: pictures can't be saved. */
  askToSavePictures(): Promise<boolean>
  /** Puts a copy of one of the app's files there. */
  savePicture(uri: string): Promise<void>
}
