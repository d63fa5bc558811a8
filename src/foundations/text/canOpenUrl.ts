import { canOpenAddress } from '#/platform/links'

/** Whether some app of the device opens the address. */
export async function canOpenUrl(url: string): Promise<boolean> {
  try {
    return await canOpenAddress(url)
  } catch {
    // Devices refuse to answer for schemes that they don't know.
    return false
  }
}
