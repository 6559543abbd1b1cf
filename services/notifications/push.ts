import type { Ground } from '../ground/ground.ts'

/** A push message as it travels. */
export interface Push {
  title: string
  body: string
  /** A later message with the same tag replaces this one on the device. */
  tag?: string
  requireInteraction?: boolean
  conversationId?: string
  conversationType?: 'direct' | 'group' | 'channel' | 'room'
  data: {
    /** Such as "call.invite". */
    type: string
    /** The path that a tap opens. */
    url?: string
    /** The persona that it is for. */
    apc?: 'family' | 'practitioner'
    [more: string]: unknown
  }
}

/**
 * Sends a push to every phone and browser that the person has registered; without one it is lost.
 * It never leaves this machine: it waits until a test takes it with `takePushes` and delivers it.
 */
export function sendPush({ db }: Pick<Ground, 'db'>, uid: string, push: Push): void {
  db.run(
    'INSERT INTO pushes (subscription, push) SELECT id, ? FROM pushSubscriptions WHERE uid = ?',
    JSON.stringify(push),
    uid,
  )
}

/** What waits for one registration, oldest first; each push is handed out once. */
export function takePushes({ db }: Pick<Ground, 'db'>, subscription: string): Push[] {
  return db
    .all<{ id: number; push: string }>(
      'DELETE FROM pushes WHERE subscription = ? RETURNING id, push',
      subscription,
    )
    .sort((a, b) => a.id - b.id)
    .map(({ push }) => JSON.parse(push))
}
