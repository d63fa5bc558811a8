/** A font that failed stays failed for a browser. Its rule is read anew once the connection is back. */
export function reloadFailedFonts(): void {
  window.addEventListener('online', () => {
    if (![...document.fonts].some(({ status }) => status === 'error')) {
      return
    }
    for (const style of document.querySelectorAll('style')) {
      if (style.textContent.includes('@font-face')) {
        // The same text would be taken for the same failed rules.
        style.append(' ')
      }
    }
  })
}
