import { Category } from '#/foundations/documents/documentEnums'
import { pluralize } from '#/foundations/text/text'

/** The category segments of library addresses, such as "articles" in "/articles/later". */
export const getCategoriesForUrls = (): string[] =>
  Object.keys(Category).map((key) => pluralize(key, 2).toLowerCase())

export const getCategoryUrlPlaceholder = (): string =>
  `:category(${getCategoriesForUrls().join('|')})`

/** A phone app has no address of its own, so there is no category in it. */
export function getCategoryUrlArgument(path = ''): string | null {
  const firstSegment = path.split('/')[1]
  return getCategoriesForUrls().find((category) => category === firstSegment) ?? null
}

export function getCategoryFromUrl(path?: string): Category | undefined {
  const argument = getCategoryUrlArgument(path)
  return Object.values(Category)[getCategoriesForUrls().indexOf(argument ?? '')]
}
