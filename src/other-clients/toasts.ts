import { hideToast, showToast } from '#/store/toasts'

export function createCancelableToast({
  content,
  onCancelClick,
}: {
  content: string
  onCancelClick: () => void
}): string {
  showToast({
    title: content,
    buttonText: 'Cancel',
    // The callback runs before the toast is hidden, so if it throws, the toast is not hidden from
    // here.
    onPress: () => {
      onCancelClick()
      hideToast()
    },
  })
  return ''
}

export function removeAllToasts(): void {
  hideToast()
}
