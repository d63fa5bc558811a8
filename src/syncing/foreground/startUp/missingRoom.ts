/**
 * The text that `tellOfMissingRoom` shows when storage is full.
 */
export const MISSING_ROOM =
  'Ombrel needs some free storage to open your library. Nothing is lost: make room on this device, then try again.'
