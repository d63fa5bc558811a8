import { lateBound } from '#/foundations/lateBound'

/** HTML as Markdown; done by the open reading page, which has a DOM. */
export const convertHtmlToText =
  lateBound<(html: string, documentUrl: string) => Promise<string>>('convertHtmlToText')
