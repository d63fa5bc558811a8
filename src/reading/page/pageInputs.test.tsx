// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { useDocForHtml } from '#/reading/page/pageInputs'
import { generateHeaderHtml } from '#/reading-page/headerHtml'

// All three ways of having no picture must lead to the same icon; an empty string is not nullish,
// so `??` alone would let it through.
test.each([null, undefined, ''])(
  'a post whose feed has no picture (%j) shows the icon of its kind before the source',
  (favicon_url) => {
    const post = {
      id: 'post',
      category: 'rss',
      url: 'https://blog.example/post',
      favicon_url,
    } as Document
    const { result } = renderHook(() => useDocForHtml(post))
    const header = generateHeaderHtml({
      styleProps: {
        isDigestView: false,
        isYoutubeVideo: false,
        isPDFDigestPreview: false,
        isEmailOriginalView: false,
      },
      doc: result.current,
      isSummaryContainerInitiallyExpanded: false,
      showSummary: true,
    })
    // The icon must directly follow the opening of the domain element. The `s` flag lets `.*` run
    // across line breaks to the host's name.
    expect(header).toMatch(/"document-header-domain"><svg.*blog\.example/s)
  },
)
