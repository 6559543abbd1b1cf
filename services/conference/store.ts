/*
 * Keeps the settings of a conference as one JSON text per id. A save reads what is stored, lays
 * the changes over it and writes the whole record back, while the list of public conferences is
 * found by SQLite looking inside the JSON.
 */
import type { Ground } from '../ground/ground.ts'

export const conferenceSchema =
  'CREATE TABLE conferences (id TEXT PRIMARY KEY, settings TEXT) STRICT;'

/** What a conversation of the type "room" has beyond its name, picture and members. */
export interface Conference {
  host: string[]
  coHost: string[]
  summary: string
  cover_url: string
  links: string[]
  published_at: string | null
  allowRaisedHands: boolean
  allowComments: boolean
  membersOnly: boolean
}

const USUAL: Conference = {
  host: [],
  coHost: [],
  summary: '',
  cover_url: '',
  links: [],
  published_at: null,
  allowRaisedHands: true,
  allowComments: true,
  membersOnly: true,
}

export function conferenceOf({ db }: Ground, id: string): Conference | undefined {
  const row = db.get<{ settings: string }>('SELECT settings FROM conferences WHERE id = ?', id)
  return row && JSON.parse(row.settings)
}

/**
 * A JSON false comes out of ->> as 0, so NOT keeps it.
 */
export const publicConferenceIds = ({ db }: Ground): string[] =>
  db
    .all<{ id: string }>("SELECT id FROM conferences WHERE NOT settings ->> 'membersOnly'")
    .map(({ id }) => id)

/** What is not given stays. */
export function saveConference(ground: Ground, id: string, changes: Partial<Conference>): void {
  // An undefined value would hide the stored one when spread; null passes, so published_at can be
  // cleared.
  const given = Object.entries(changes).filter(([, value]) => value !== undefined)
  // Later spreads win: defaults, then stored settings, then changes. A first save finds nothing
  // stored and starts from the defaults.
  const settings = { ...USUAL, ...conferenceOf(ground, id), ...Object.fromEntries(given) }
  ground.db.put('conferences', { id, settings: JSON.stringify(settings) })
}
