import { Category } from '#/foundations/documents/documentEnums'
import { pluralize } from '#/foundations/text/text'

/** The category segments of library addresses, such as "articles" in "/articles/later". */
export const getCategoriesForUrls = (): string[] =>
  Object.keys(Category).map((key) => pluralize(key, 2).toLowerCase())

/** The phone app has no address of its own, so there is no category in it. */
export const currentPath = ''

export function getCategoryUrlArgument(path: string = currentPath): string | null {
  const firstSegment = path.split('/')[1]
  return getCategoriesForUrls().find((category) => category === firstSegment) ?? null
}

/** Where a toast about a location leads to. */
export const getLocationLink = (location: string): string =>
  `/${[getCategoryUrlArgument(), location].filter(Boolean).join('/')}`
