import { useEffect, useState } from 'react'
import { Image } from 'react-native'
import type { Size } from '#/reading/panels/images/zoom'
import { isImageSrcSVG } from '#/reading-page/headerHtml'
import type { DocumentImageModalData } from '#/store/state/stateTree'

/**
 * The picture to which the one of the text leads, where that is one and can be had. Encyclopedias have pages about their
 * pictures, whose addresses end as those of the files do.
 */
export function useShownPicture(
  { src, linkedSrc }: Pick<DocumentImageModalData, 'src' | 'linkedSrc'>,
  window: Size,
): { src: string; size: Size | undefined } {
  const linkedSize = useNaturalSize(linkedSrc, window)
  const size = useNaturalSize(src, window)
  return linkedSrc && linkedSize ? { src: linkedSrc, size: linkedSize } : { src, size }
}

/** Undefined until it is known. */
function useNaturalSize(uri: string | undefined, window: Size): Size | undefined {
  const [size, setSize] = useState<Size | 'window'>()
  useEffect(() => {
    if (!uri) {
      return
    }
    Image.getSize(
      uri,
      (width, height) => setSize({ width, height }),
      () => {
        // A phone can't measure drawings.
        if (isImageSrcSVG(uri)) {
          setSize('window')
        }
      },
    )
  }, [uri])
  return size === 'window' ? window : size
}
