/** Layout sizes shared by the screens (density-independent pixels) and the reading page (CSS pixels). */
export const Spacing = {
  baseHorizontalMargin: 16,
  /** Height of the empty block at the end of the reading page. */
  ombrelBottomPadding: 200,
  /** Lower ones, such as that of a phone on its side, have no room but for what matters. */
  lowWindowHeight: 500,
  maxDocumentWidth: 1024,
  minTabletDocumentWidth: 350,
} as const
