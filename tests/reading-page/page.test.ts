/*
 * Loads the HTML that `WebviewHTML` builds into Chromium and checks how the page starts, which
 * styles it lets in and what it shows without a script. `openPage` serves the document under an
 * invented address and puts a recorder in the place of the app's bridge. The tests then read the
 * page's globals, its elements and the recorded posts.
 */
import { expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { Font } from '#/foundations/screenEnums'
import type { DocForHtml, WebviewStyleProps } from '#/reading-page/pageInputs'
import { testStyleProps } from '#/reading-page/testStyleProps'
import { WebviewHTML, type WebviewHTMLOptions } from '#/reading-page/WebviewHTML'
import { DARK_THEME } from '#/ui/themes/themes'
import { openBrowser } from '../chromium'

const styleProps: WebviewStyleProps = {
  ...testStyleProps,
  font: Font.Times,
  theme: DARK_THEME,
}

const doc: DocForHtml = {
  title: 'Title',
  author: 'Ada',
  publishedDateFormatted: '',
  isAISummary: false,
  nameOrDomain: '',
  category: Category.Article,
  image: '',
}

/**
 * The given options are spread last, so a test can replace any of the defaults, including the
 * style.
 */
async function openPage(options: Partial<WebviewHTMLOptions>) {
  const page = await (await openBrowser()).newPage()
  // Init scripts run before those of the document, so the recorder catches even the first message.
  // `push` is bound to the array because the page calls it as a method of another object.
  await page.addInitScript(() => {
    const posts: string[] = []
    Object.assign(window, { posts, ReactNativeWebView: { postMessage: posts.push.bind(posts) } })
  })
  await page.route('https://page.example/', (route) =>
    route.fulfill({
      contentType: 'text/html; charset=utf-8',
      body: WebviewHTML({
        styleProps,
        externalCSS: '<style id="static"></style>',
        deviceBrand: 'Onyx',
        safeAreaMargins: { top: 1, bottom: 2 },
        ...options,
      }),
    }),
  )
  await page.goto('https://page.example/')
  return page
}

test('the page starts its script, whatever that contains, and keeps foreign styles out', async () => {
  // Both values contain `</script>`, which would end the surrounding script element early if it
  // were written into the page as it stands. The results below show that they arrive unchanged.
  const page = await openPage({
    contentContainerInstanceToken: '</script>0.5',
    contentFrameScriptContents: `
      const text = '<!-- <script> </script> -->'
      window.initContentFrame = (options) => {
        window.started = { options, text, theme: theme.type, margins: global.safeAreaMargins }
      }`,
  })
  // The string is evaluated as an expression in the page, where the start function has left its
  // arguments and the globals it could see.
  expect(await page.evaluate('started')).toEqual({
    options: { os: 'android', instanceToken: '</script>0.5' },
    text: '<!-- <script> </script> -->',
    theme: 'dark',
    margins: { top: 1, bottom: 2 },
  })

  const ids = await page.evaluate(async () => {
    // Adds styles in three places: under an unknown id in the head, under an id that is let
    // through, and inside the container for generated styles.
    const add = (parent: Element, id: string) =>
      parent.append(Object.assign(document.createElement('style'), { id }))
    add(document.head, 'foreign')
    add(document.head, 'epub-original-style-tags')
    add(document.getElementById('generatedStyles')!, 'generated')
    // Gives the page a turn to react to the new elements before they are listed.
    await new Promise((resolve) => setTimeout(resolve))
    return [...document.querySelectorAll('style')].map(({ id }) => id)
  })
  // The filter leaves out other styles of the page, so the test does not depend on them. 'foreign'
  // passes the filter and is missing from the expected list, so it must have been removed.
  expect(ids.filter((id) => /foreign|static|epub|generated/.test(id))).toEqual([
    'static',
    'epub-original-style-tags',
    'generated',
  ])
  // The class names are compared as exact strings, including the leading and the double spaces.
  expect(
    await page.evaluate(() => [document.documentElement.className, document.body.className]),
  ).toEqual(['brand--onyx is-ombrel-mobile-app is-not-staff', ' theme--dark  pagination-body'])
})

test('a digest page shows its text at once, without a script', async () => {
  const page = await openPage({
    styleProps: { ...styleProps, isDigestView: true, isEmailOriginalView: true },
    doc,
    htmlContent: '<p>Preview</p>',
    webviewHeight: 500,
  })
  // A trial click waits until the text is visible and not covered by anything, but does not click.
  await page.getByText('Preview').click({ trial: true })
  await page.getByRole('heading', { name: 'Title' }).click()
  // The one message is the page's own, which also shows that the real click on the heading told
  // the app nothing.
  expect(await page.evaluate('posts')).toEqual(['{"action":"DOMContentLoaded"}'])
  expect(await page.evaluate(() => document.body.style.minHeight)).toBe('500px')
})
