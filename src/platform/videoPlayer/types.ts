import type { ComponentType, Ref } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

export interface VideoFrameHandle {
  post(text: string): void
}

export interface VideoFrameProps {
  ref: Ref<VideoFrameHandle>
  /** Of the video site, or of what stands in for it. Like the id, it never changes while mounted. */
  playerOrigin: string
  videoId: string
  /** A text that the player posted, and nobody else. */
  onMessage: (text: string) => void
  /** The player wants to show another page, such as the video's own. */
  onLink: (url: string) => void
  style?: StyleProp<ViewStyle>
}

/** The video site's embedded player; `playerTalk.ts` knows what to say to it. */
export type VideoFrameComponent = ComponentType<VideoFrameProps>
