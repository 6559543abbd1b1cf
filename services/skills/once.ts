import type { Ground } from '../ground/ground.ts'

export const onceSchema = `
  CREATE TABLE answeredWrites (uid TEXT, key TEXT, reply TEXT, PRIMARY KEY (uid, key)) STRICT;
`

/** A write that comes again under its key gets the first answer, and changes nothing. */
export function once({ db }: Ground, uid: string, key: string, write: () => object): object {
  const earlier = db.get<{ reply: string }>(
    'SELECT reply FROM answeredWrites WHERE uid = ? AND key = ?',
    uid,
    key,
  )
  if (earlier) return JSON.parse(earlier.reply)
  const reply = write()
  db.put('answeredWrites', { uid, key, reply: JSON.stringify(reply) })
  return reply
}
