/** For secrets: encrypted by the device, as well as the device can. */
export interface SecureStore {
  getSecret(key: string): Promise<string | null>
  setSecret(key: string, secret: string): Promise<void>
  removeSecret(key: string): Promise<void>
}
