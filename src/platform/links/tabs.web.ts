const listeners = new Set<(url: string) => void>()
const openTabs = new Set<Window>()
let isListening = false

/**
 * A browser can't hand links of the app's own scheme to the app. Our server's pages, when opened
 * in a tab of their own, post them to us instead.
 */
function listenForAppLinks() {
  if (isListening) return
  isListening = true
  window.addEventListener('message', (event) => {
    const isOurTab = event.origin === location.origin && openTabs.has(event.source as Window)
    if (isOurTab && event.data?.type === 'app-link' && typeof event.data.url === 'string') {
      passOnAppLink(event.data.url)
    }
  })
}

export function passOnAppLink(url: string) {
  for (const listener of [...listeners]) listener(url)
}

/** The opened tab, or null for a foreign page, which gets no hold on this one. */
export function openTab(url: string): Window | null {
  const isOurs = new URL(url, location.href).origin === location.origin
  if (!isOurs) {
    window.open(url, '_blank', 'noopener,noreferrer')
    return null
  }
  listenForAppLinks()
  const tab = window.open(url, '_blank')
  if (!tab) throw new Error('The browser blocked the new tab. Allow pop-ups for Ombrel.')
  openTabs.add(tab)
  return tab
}

export function onAppLink(listener: (url: string) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
