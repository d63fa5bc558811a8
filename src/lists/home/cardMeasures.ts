import { isTablet } from '#/platform/isTablet'

/** Of the cards in the rows of Home. */
export const coverImageSize = isTablet ? 144 : 96
export const bookCoverImageWidth = isTablet ? 96 : 64
export const coverImageBorderWidth = 1
/** On every side of a card. */
export const margin = 10
