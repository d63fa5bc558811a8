/** Layout sizes shared by the screens (density-independent pixels) and the reading page (CSS pixels). */
export const Spacing = {
  baseHorizontalMargin: 16,
  /** Height of the empty block at the end of the reading page. */
  ombrelBottomPadding: 200,
  maxDocumentWidth: 1024,
  minTabletDocumentWidth: 350,
} as const
