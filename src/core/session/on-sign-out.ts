/**
 * Whatever holds something of the signed-in person registers here, so that nothing of one account
 * is left for the next.
 *
 * - `device`: tells a service to stop sending to this device, while the token is still valid. Only
 *   these resets may take time.
 * - `sockets`, `stores`: what lives in this tab's memory.
 * - `words`: what somebody has written and not sent. Where the session ended without their wish, it waits in
 *   this tab's memory, and is there again if the next one to sign in is the same person.
 * - `storage`: what every tab shares; skipped when another session is stored there by now.
 */
export type SignOutGroup = 'device' | 'sockets' | 'stores' | 'words' | 'storage'

type Reset = () => void | Promise<void>

const GROUP_NAMES: Record<SignOutGroup, string> = {
  device: 'Device',
  sockets: 'Socket',
  stores: 'Store',
  words: 'Words',
  storage: 'Storage',
}

export function createSignOutRegistry() {
  const resets: Record<SignOutGroup, Set<Reset>> = {
    device: new Set(),
    sockets: new Set(),
    stores: new Set(),
    words: new Set(),
    storage: new Set(),
  }

  /** Each reset runs, whatever became of the others. */
  function run(group: SignOutGroup): Promise<void>[] {
    const report = (error: unknown) => console.error(`${GROUP_NAMES[group]} cleanup error:`, error)
    return [...resets[group]].map((reset) => {
      try {
        return Promise.resolve(reset()).catch(report)
      } catch (error) {
        report(error)
        return Promise.resolve()
      }
    })
  }

  return {
    onSignOut(group: SignOutGroup, reset: Reset): () => void {
      resets[group].add(reset)
      return () => {
        resets[group].delete(reset)
      }
    },
    /** Waits for the services, each of which has its own time limit. */
    async runDevice(): Promise<void> {
      await Promise.all(run('device'))
    },
    /** Done when it returns: no other code of the page runs in between. */
    runNow(group: Exclude<SignOutGroup, 'device'>): void {
      void Promise.all(run(group))
    },
  }
}

export type SignOutRegistry = ReturnType<typeof createSignOutRegistry>

export const signOutRegistry = createSignOutRegistry()
export const { onSignOut } = signOutRegistry
