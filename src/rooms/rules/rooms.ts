export const ROOM_VOICE_NOTE_MAX_MS = 120_000

export const COMMUNITY_PRINCIPLES = [
  'kindness',
  'experience',
  'privacy',
  'noSelling',
  'report',
] as const

export function roomCategoryKey(category: string | null | undefined): string {
  return (category ?? '')
    .trim()
    .toLowerCase()
    .replace(/^categories\./, '')
}

/** Tones of `Avatar` and of `Badge`. */
export type RoomTint = 'sage' | 'honey' | 'info'

/** The colour of a room or a person, the same on every device and in every version. */
export function roomTint(id: string): RoomTint {
  let hash = 0
  for (const character of id) hash = (hash * 31 + character.charCodeAt(0)) | 0
  const place = Math.abs(hash) % 3
  return place === 0 ? 'sage' : place === 1 ? 'honey' : 'info'
}

/** What stands for a room or a person in a round picture. */
export function initialOf(name: string): string {
  return [...name.trim()][0] ?? '·'
}
