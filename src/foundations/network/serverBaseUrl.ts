import { buildSettings } from '#/foundations/build/buildSettings'
import { isDevOrTest } from '#/foundations/build/environmentFlags'

/** Scheme and host of the server, without a slash at the end. */
export function getServerBaseUrl(isDev: boolean = isDevOrTest): string {
  if (!isDev) {
    return buildSettings.productionServerOrigin
  }
  if (!buildSettings.SERVER_BASE_URL) {
    throw new Error('SERVER_BASE_URL missing')
  }
  return buildSettings.SERVER_BASE_URL
}
