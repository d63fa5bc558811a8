/**
 * Rooms that have no screens yet: what leads there stays hidden. A room that opens takes its name
 * off this list, and the last one the list.
 */
const upcomingRooms: readonly string[] = ['listening', 'whisperkind', 'glintcards']

export const isRoomOpen = (room: 'listening' | 'whisperkind' | 'glintcards'): boolean =>
  !upcomingRooms.includes(room)
