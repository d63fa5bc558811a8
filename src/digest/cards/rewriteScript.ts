/**
 * Turns one page of `WebviewHTML` into another, and posts the answer once its pictures are there. The
 * styles stay if they are the same: the fonts would be loaded again with them.
 */
export const getRewriteScript = (html: string, answer: string): string => `(async () => {
  const next = new DOMParser().parseFromString(${JSON.stringify(html)}, 'text/html')
  document.documentElement.className = next.documentElement.className
  document.body.className = next.body.className
  document.body.style.cssText = next.body.style.cssText
  for (const part of ['#generatedStyles', '.overflow-hidden-enforcer']) {
    const [old, wanted] = [document, next].map((page) => page.querySelector(part))
    if (old.innerHTML !== wanted.innerHTML) old.replaceWith(wanted)
  }
  const awaited = [...document.images].filter((image) => !image.complete && image.loading !== 'lazy')
  await Promise.all(awaited.map((image) => new Promise((done) => {
    image.addEventListener('load', done)
    image.addEventListener('error', done)
  })))
  window.ReactNativeWebView.postMessage(${JSON.stringify(answer)})
})()`
