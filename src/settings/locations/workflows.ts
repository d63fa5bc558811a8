/*
 * Gives a list of document locations its workflow name and its form value, and words the question
 * that is asked before documents move. The question is built from the descriptions of a dry run,
 * whose order decides the title.
 */
import type { DocumentLocationsUpdateDescription } from '#/documents/locations'
import { shortListTag } from '#/filters-compiler/viewConstants'
import { getUIFriendlyNameForDocumentLocation as nameOf } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { pluralize } from '#/foundations/text/text'

export type WorkflowName = 'Triage' | 'Shortlist' | 'Classic'

/**
 * The inbox is looked for first, so a list with both the inbox and the shortlist counts as Triage.
 */
export function getDocLocationsConfigName(locations: readonly DocumentLocation[]): WorkflowName {
  if (locations.includes(DocumentLocation.New)) {
    return 'Triage'
  }
  return locations.includes(DocumentLocation.Shortlist) ? 'Shortlist' : 'Classic'
}

/** Stands for a workflow among the options: its locations in the library, as one text. */
export const convertSettingValueToFormValue = (locations: readonly DocumentLocation[]): string =>
  locations.filter((location) => location !== DocumentLocation.Feed).join(',')

function describeMove({
  kind,
  count,
  fromDocumentLocation: from,
  toDocumentLocation: to,
}: DocumentLocationsUpdateDescription): string {
  // This sentence gives no number, as the tag decides which documents move.
  if (kind === 'move-to-shortlist-location-and-remove-tag') {
    return `Documents in ${from} with a "${shortListTag}" tag will move to the ${nameOf(to)} location.`
  }
  const move = `${count} ${pluralize('document', count)} will move from ${nameOf(from)} to ${nameOf(to)}.`
  return kind === 'move-from-shortlist-location-and-add-tag'
    ? `${move} A "${shortListTag}" tag will be applied to the moved documents.`
    : move
}

/** What to ask after a dry run; nothing where no document would move. */
export function getQuestionAboutMoves(
  descriptions: DocumentLocationsUpdateDescription[],
): { title: string; message: string } | undefined {
  // Moves with a count of 0 or none drop out before the title is made. With counts 0 and 2, the
  // title names the target of the second move; with 3 and 2, that of the first, while the message
  // tells both.
  const moves = descriptions.filter(({ count }) => count)
  return (
    moves[0] && {
      title: `Move documents to ${nameOf(moves[0].toDocumentLocation)}?`,
      message: moves.map(describeMove).join(' '),
    }
  )
}
