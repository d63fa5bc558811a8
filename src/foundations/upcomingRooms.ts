/**
 * Rooms that have no screens yet: what leads there stays hidden. A room that opens takes its name
 * off this list, and the last one the list.
 */
const upcomingRooms = ['listening'] as const

export const isRoomOpen = (room: (typeof upcomingRooms)[number]): boolean =>
  !upcomingRooms.includes(room)
