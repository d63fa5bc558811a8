import type { ReactNode } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { TitleLayout } from './titleLayout'

export interface MeasuredTitle {
  layout: TitleLayout
  /** Of what doesn't fit on the first line; 0 when everything does. */
  otherLineCount: number
  onOtherLinesLayout?: (event: LayoutChangeEvent) => void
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
  /** What the cover beside the later lines takes of their width. */
  coverWidth: number
}) => MeasuredTitle
