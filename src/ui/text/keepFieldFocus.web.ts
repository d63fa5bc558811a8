import type { MouseEvent } from 'react'
import type { ViewProps } from 'react-native'

/** A list that changes when its field loses the focus would slip away from under the mouse. */
export const keepFieldFocus: ViewProps = {
  onMouseDown(event: MouseEvent) {
    if ((event.target as Element).closest('button, [role="button"], [role="checkbox"]')) {
      event.preventDefault()
    }
  },
} as ViewProps

/** Beside a mouse stands a keyboard that covers nothing, and whoever types on means the field. */
export const shouldBlurOnSubmit = (): boolean => !matchMedia('(hover: hover)').matches
