/** Where a toast about a location leads to. */
export const getLocationLink = (location: string): string => `/${location}`
