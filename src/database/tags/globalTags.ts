/*
 * Builds a new tag record with all counts at 0, for the caller to add to and store.
 */
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName } from '#/foundations/documents/tagNames'
import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('globalTags')

type OnError = 'throw' | 'warn'

export function makeGlobalTagData(name: string, onError: OnError = 'throw'): GlobalTag {
  const { cleanTagName, validationError } = cleanAndValidateTagName(name, { isInUse: true })
  if (validationError) {
    if (onError === 'throw') {
      throw validationError
    }
    logger.warn(validationError.message, { name })
  }
  // Reached with an invalid name if the caller chose 'warn'; the name as given stands in when
  // there is no cleaned one.
  const validName = cleanTagName ?? name
  return {
    firstClassDocumentsCount: 0,
    highlightsCount: 0,
    id: validName.toLowerCase(),
    lastAssignedAt: Date.now(),
    name: validName,
    totalCount: 0,
  }
}
