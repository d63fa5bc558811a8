/*
 * Gives each icon name that a swipe action can carry the drawing to show for it.
 */
import {
  ActionsIcon,
  AnnotateIcon,
  ArchiveIcon,
  InboxIcon,
  LaterIcon,
  SeenAboveIcon,
  SeenBelowIcon,
  SeenIcon,
  ShortlistAddIcon,
  ShortlistRemoveIcon,
  TagIcon,
  TrashIcon,
  UnseenAboveIcon,
  UnseenBelowIcon,
  UnseenIcon,
} from '#/ui/icons/icons'
import type { Drawing } from '#/ui/SvgIcon'

/**
 * The keys are the names that actions use and may differ from the drawings: DeleteIcon draws
 * TrashIcon. Because satisfies keeps the exact keys, SwipeIcon accepts only names listed here.
 */
export const SwipeIconsMap = {
  ArchiveIcon,
  InboxIcon,
  LaterIcon,
  ShortListAddIcon: ShortlistAddIcon,
  ShortListRemoveIcon: ShortlistRemoveIcon,
  ActionsIcon,
  SeenIcon,
  UnseenIcon,
  AnnotateIcon,
  TagIcon,
  DeleteIcon: TrashIcon,
  SeenAboveIcon,
  SeenBelowIcon,
  UnseenAboveIcon,
  UnseenBelowIcon,
} satisfies Record<string, Drawing>

export type SwipeIcon = keyof typeof SwipeIconsMap
