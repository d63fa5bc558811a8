/** What is known of the code that runs just now. */
export interface RunningUpdate {
  channel?: string
  createdAt?: Date
  id?: string
  revisionId?: string
}

/** New code that arrives over the air. A build without an update address never finds any. */
export interface Updates {
  getRunningUpdate(): RunningUpdate
  isUpdateAvailable(): Promise<boolean>
  /** Resolves to whether what it fetched is new. */
  downloadUpdate(): Promise<boolean>
  restartWithUpdate(): Promise<void>
}
