/** Texts whose width decides how a row is laid out: measured and drawn with the same figures. */
export const TITLE_TEXT = { fontSize: 17, lineHeight: 22, fontWeight: '600' } as const
export const TAG_TEXT = { fontSize: 12, lineHeight: 20, fontWeight: '500' } as const
export const TAG_PADDING = 4
export const TAG_GAP = 5
