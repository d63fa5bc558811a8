import type { RefObject } from 'react'

export type ScrollRef = RefObject<{ getScrollableNode(): unknown } | null>

/** A phone's list does it by itself. */
export function useKeptPlace(_ref: ScrollRef): void {}
