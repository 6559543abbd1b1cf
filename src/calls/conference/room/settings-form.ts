import { type ConferenceRoom, toDateTimeLocalValue } from './record.ts'

export function formOf(room: ConferenceRoom) {
  const { name, summary, coverImage, links, allowRaiseHand, allowComment, isPrivate } = room
  const schedule = room.publishedAt && toDateTimeLocalValue(room.publishedAt)
  return { name, summary, coverImage, links, schedule, allowRaiseHand, allowComment, isPrivate }
}

export type SettingsForm = ReturnType<typeof formOf>

/**
 * What a save says, or null when there is nothing to say. Only what the host has changed goes out: the
 * rest may be newer at the service, or not known here at all.
 */
export function changesOf(room: ConferenceRoom, edits: Partial<SettingsForm>) {
  const before = formOf(room)
  const tidy = { ...edits, name: edits.name?.trim(), summary: edits.summary?.trim() }
  const changed: Partial<SettingsForm> = Object.fromEntries(
    Object.entries(tidy).filter(
      ([field, value]) =>
        value !== undefined &&
        JSON.stringify(value) !== JSON.stringify(before[field as keyof SettingsForm]),
    ),
  )
  if (Object.keys(changed).length === 0) return null
  const { name, schedule } = changed
  return {
    title: name,
    settings: {
      meta: {
        cover_url: changed.coverImage,
        summary: changed.summary,
        links: changed.links,
        published_at: schedule === '' ? null : schedule && new Date(schedule).toJSON(),
        // The service replaces `data` as a whole.
        data: { name: name ?? room.name, avatar: room.avatar || undefined },
      },
      allowRaisedHands: changed.allowRaiseHand,
      allowComments: changed.allowComment,
      membersOnly: changed.isPrivate,
    },
  }
}
