import type { ReactNode } from 'react'

interface TouchAreaProps {
  onTouch: () => void
  /** Only of a browser: on a phone, what the touch did may reach the app's thread later than its end. */
  onEnd: () => void
  children: ReactNode
}

export type TouchArea = (props: TouchAreaProps) => ReactNode
