import { useEffect } from 'react'
import type { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'

/**
 * Another device may delete what an open sheet is about. Left open, the sheet would come back over whatever is
 * looked at next. `message`: for who may have typed something into it.
 */
export function useCloseWhenGone(sheet: SubMenu, isGone: boolean, message?: string): void {
  const isOpen = useMobileSubmenuOpen(sheet)
  useEffect(() => {
    if (isOpen && isGone) {
      void setMobileSubmenuOpen(sheet, false)
      if (message) {
        createToast({ content: message, category: 'info' })
      }
    }
  }, [sheet, isOpen, isGone, message])
}
