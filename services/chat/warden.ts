import type { Ground } from '../ground/ground.ts'

/** What a service with rules of its own for some conversations says about one of them. */
export interface Warden {
  /** The path of the screen that shows it. */
  path: string
  roleOf(uid: string): string | null
  /** Throws a `Refusal` at a member who may not write now. */
  checkWriter(uid: string, writes: 'message' | 'addition'): void
  /** On an open page as well as by push. */
  wantsNotice(uid: string, isMentioned: boolean): boolean
}

type FindWarden = (conversationId: string) => Warden | undefined

const finders = new WeakMap<Ground, FindWarden>()

/** The chat lists none of the conversations that have a warden: their own service does. */
export const appointWardens = (ground: Ground, find: FindWarden): void =>
  void finders.set(ground, find)

export const wardenOf = (ground: Ground, conversationId: string) =>
  finders.get(ground)?.(conversationId)
