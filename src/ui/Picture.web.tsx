import { type CSSProperties, useMemo } from 'react'
import { StyleSheet } from 'react-native'
import type { Picture as PictureType } from './Picture.types'

/** The browser's own element: lists are full of pictures, and `Image` draws each three times. */
export const Picture: PictureType = ({ uri, style, onLoad, onError }) => {
  const css = useMemo(
    () => ({ objectFit: 'cover', flexShrink: 0, ...StyleSheet.flatten(style) }) as CSSProperties,
    [style],
  )
  return (
    <img
      src={uri}
      alt=""
      draggable={false}
      decoding="async"
      style={css}
      onLoad={onLoad && (({ currentTarget }) => currentTarget.decode().then(onLoad, onLoad))}
      onError={onError}
    />
  )
}
