import { removeEmojis } from '#/foundations/text/emoji'

/** For names whose emoji is shown apart, as an icon. */
export function removeEmojiFromString({
  input,
  shouldRemoveAll = true,
  emojiToRemove,
}: {
  input: string
  shouldRemoveAll?: boolean
  emojiToRemove?: string
}): string {
  if (emojiToRemove) {
    return input.replace(emojiToRemove, '').trim()
  }
  return shouldRemoveAll ? removeEmojis(input).trim() : input
}
