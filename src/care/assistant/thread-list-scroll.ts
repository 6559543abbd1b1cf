import { onSignOut } from '#core/session/on-sign-out.ts'

const offsets = new Map<string, number>()
onSignOut('stores', () => offsets.clear())

/** How far each list was scrolled, by its path, for whoever comes back to it from a thread. */
export const threadListScroll = {
  get: (path: string): number => offsets.get(path) ?? 0,

  set(path: string, offset: number): void {
    if (offset > 0) offsets.set(path, offset)
    else offsets.delete(path)
  },
}
