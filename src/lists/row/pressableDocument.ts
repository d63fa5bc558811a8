/** How a row or a card is announced. Not as a button: that would hide its texts and its own button. */
export const PRESSABLE_DOCUMENT = {
  role: 'article',
  'aria-roledescription': 'document, press to open',
  accessibilityHint: 'Opens the document',
} as const
