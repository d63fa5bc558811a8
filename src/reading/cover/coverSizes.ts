export interface Size {
  width: number
  height: number
}

/** Left free above and below the cover. */
export const COVER_MARGIN = 100
const SIDE_MARGIN = 24

/** As large as it can be in the box, with its sides in the same ratio. */
export function fitInto(size: Size, box: Size): Size {
  const scale = Math.min(box.width / size.width, box.height / size.height)
  return { width: size.width * scale, height: size.height * scale }
}

export const getCoverBox = ({ width, height }: Size): Size =>
  fitInto(
    { width: 2, height: 3 },
    { width: width - 2 * SIDE_MARGIN, height: height - 2 * COVER_MARGIN },
  )
