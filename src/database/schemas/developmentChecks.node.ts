import { addRxPlugin } from 'rxdb'
import { disableWarnings, RxDBDevModePlugin } from 'rxdb/plugins/dev-mode'

export function addDevelopmentChecks(): void {
  // Where there is a page, as in tests of components, the plugin loads a frame from its maker's site.
  if (typeof document === 'undefined') {
    disableWarnings()
    addRxPlugin(RxDBDevModePlugin)
  }
}
