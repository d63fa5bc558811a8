import type { ReactNode } from 'react'
import type { TitleLayout } from './titleLayout'

export interface MeasuredTitle {
  layout: TitleLayout
  /** Until then the row has nothing to show. */
  isMeasured: boolean
  /** To be placed over the title line, where it takes its width. */
  measuringCopy: ReactNode
}

export type UseTitleLayout = (row: {
  id: string
  title: string
  tagNames: string[]
  fontScale: number
}) => MeasuredTitle
