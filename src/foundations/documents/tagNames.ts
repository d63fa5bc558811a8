/** A name as it is kept; its lower-case form is the tag's key. */
export function cleanUpTagName(name: string): string {
  return name.replace(/[\r\n]/g, '').trim()
}

export function cleanUpTagNames(names: string[]): string[] {
  return names.map(cleanUpTagName)
}

/** Case counts. */
export function areTagNamesEqual(first: string, second: string): boolean {
  return cleanUpTagName(first) === cleanUpTagName(second)
}

export type ValidatedTagName =
  | { cleanTagName: string; validationError?: undefined }
  | { cleanTagName?: undefined; validationError: Error }

/**
 * The characters refused here have a meaning in queries or in the stored list of a document's tags.
 * A name that `isInUse` may hold typographic quotes: it has to be listed, so that it can be renamed.
 */
export function cleanAndValidateTagName(name: string, { isInUse = false } = {}): ValidatedTagName {
  const refuse = (message: string) => ({ validationError: new Error(message) })
  if (name.startsWith('|')) {
    return refuse('Tag name cannot start with |')
  }
  if (name.includes('"') || (!isInUse && /[“”]/.test(name))) {
    return refuse('Tag name cannot contain quotation mark')
  }
  if (/[[\]]/.test(name)) {
    return refuse('Tag name cannot contain square brackets')
  }
  if (name.includes('\\')) {
    return refuse('Tag name cannot contain a backlash')
  }
  const cleanTagName = cleanUpTagName(name)
  if (cleanTagName.toLowerCase() === '__proto__') {
    // As a key it would not add a tag but change what the record of tags is.
    return refuse('Tag name cannot be __proto__')
  }
  return cleanTagName ? { cleanTagName } : refuse('Tag name cannot be empty')
}
