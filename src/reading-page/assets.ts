/** The script and the static styles of the reading page, kept in memory so that a page opens at once. */

let contentFrameScript = ''
let webviewCss = ''

export async function loadWebviewScripts(): Promise<void> {
  const { pageScript, pageStyles } = await import('#/reading-page/pageAssets.generated')
  webviewCss = `<style>${pageStyles}</style>`
  contentFrameScript = pageScript
}

/** Empty until the first load. */
export const getContentFrameScriptContents = (): string => contentFrameScript

/** With its `style` element; empty until the first load. */
export const getWebviewCSS = (): string => webviewCss
