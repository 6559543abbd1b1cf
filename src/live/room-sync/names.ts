import { displayNameFor } from '#core/people/display-name.ts'
import { useUserDirectoryStore } from '#core/people/user-directory.ts'
import { isolated } from '#lib/direction-overrides.ts'
import type { Room } from './room.ts'

/** After so many requests in a row a crowd is arriving, and is waited for. */
const PROMPT_REQUESTS = 2
const CROWD_PAUSE_MS = 1500

/** What the people in a room are called. A crowd that arrives together is asked for together. */
export function createNames({ store, profiles, life, wire: { clock } }: Room) {
  let running: Promise<void> = Promise.resolve()
  let waiting: Set<string> | null = null
  let inARow = 0
  let lastAnswerAt = 0

  async function fetchWaiting(): Promise<void> {
    inARow = clock.now() - lastAnswerAt < CROWD_PAUSE_MS ? inARow + 1 : 1
    if (inARow > PROMPT_REQUESTS) await life.sleep(clock, CROWD_PAUSE_MS).catch(() => {})
    const userIds = [...(waiting ?? [])]
    waiting = null
    if (life.isOver) return
    const found =
      userIds.length > 1
        ? [...(await profiles.getUserProfiles(userIds)).values()]
        : await Promise.all(userIds.map((userId) => profiles.getUserProfile(userId)))
    if (life.isOver) return
    lastAnswerAt = clock.now()
    const news = new Map(
      found
        .filter(({ name, avatarUrl }) => name || avatarUrl)
        .map(({ userId, name, avatarUrl: avatar }) => [
          userId,
          { ...(name && { name }), ...(avatar && { avatar }) },
        ]),
    )
    store.getState().updateParticipants(({ userId }) => news.get(userId))
    const { userDirectory, setUserDirectory } = useUserDirectoryStore.getState()
    setUserDirectory(new Map([...userDirectory, ...news]))
  }

  /** The best that is known without asking; the id stands in for a missing name. */
  function known(userId: string): { name: string; avatar?: string } {
    const listed = store.getState().participants.find((person) => person.userId === userId)
    const entry = useUserDirectoryStore.getState().userDirectory.get(userId)
    const profile = profiles.getCachedProfile(userId)
    const name = [listed, entry, profile].find((it) => it?.name && it.name !== userId)?.name
    return { name: name ?? userId, avatar: listed?.avatar ?? entry?.avatar ?? profile?.avatarUrl }
  }

  /** Asks for a person's name, and shows it if they are still listed when the answer comes. */
  function lookUp(userId: string): Promise<void> {
    if (!waiting) running = running.then(fetchWaiting)
    waiting ??= new Set()
    waiting.add(userId)
    return running
  }

  const shown = (userId: string) => isolated(displayNameFor({ name: known(userId).name, userId }))

  return {
    known,
    lookUp,
    shown,
    /** Hands on a name once it is known: a toast can wait for that, the list of people cannot. */
    withName(userId: string, use: (name: string) => void): void {
      if (known(userId).name !== userId) use(shown(userId))
      else void lookUp(userId).then(() => life.isOver || use(shown(userId)))
    },
  }
}

export type Names = ReturnType<typeof createNames>
