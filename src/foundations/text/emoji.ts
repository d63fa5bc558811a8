const PICTURE =
  '(?:\\p{Emoji_Presentation}|\\p{Extended_Pictographic}\\uFE0F)\\p{Emoji_Modifier}?[\\u{E0020}-\\u{E007F}]*'

/** One emoji: a flag, a key cap, or a picture, also one joined from several. */
const EMOJI = `(?:\\p{Regional_Indicator}{2}|[0-9#*]\\uFE0F?\\u20E3|${PICTURE}(?:\\u200D\\p{Extended_Pictographic}\\uFE0F?\\p{Emoji_Modifier}?)*)`

export const getFirstEmojiFromString = (text: string): string | undefined =>
  new RegExp(EMOJI, 'u').exec(text)?.[0]

export const removeEmojis = (text: string): string => text.replace(new RegExp(EMOJI, 'gu'), '')
