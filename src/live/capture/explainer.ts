import { create } from 'zustand'
import type { CallKind } from '#core/live/call-slot.ts'
import { deviceStorage } from '#core/page/storage.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

export type MediaKind = 'mic' | 'camera'

interface MediaExplainerStore {
  pending: { kinds: readonly MediaKind[]; resolve(ok: boolean): void } | null
  /** Whoever asks while the sheet is open waits for the same answer. */
  request(kinds: readonly MediaKind[]): Promise<boolean>
  settle(ok: boolean): void
}

/** The question of the explainer sheet, which comes before the browser's own. */
export const useMediaExplainerStore = create<MediaExplainerStore>()((set, get) => ({
  pending: null,
  request: (kinds) =>
    new Promise((answer) => {
      const earlier = get().pending
      const resolve = (ok: boolean) => {
        earlier?.resolve(ok)
        answer(ok)
      }
      set({ pending: { kinds: [...new Set([...(earlier?.kinds ?? []), ...kinds])], resolve } })
    }),
  settle(ok) {
    const { pending } = get()
    if (!pending) return
    set({ pending: null })
    pending.resolve(ok)
  },
}))

onSignOut('stores', () => useMediaExplainerStore.getState().settle(false))

const PERMISSIONS = { mic: 'microphone', camera: 'camera' } as const
const INCOMING_CALL_MARK = 'quorel_media_permission_explained'
const markOf = (kind: MediaKind) => `quorel_media_explained_${kind}`

/** What the browser allows so far; not every browser can tell. */
export async function permissionStateOf(
  name: 'microphone' | 'camera',
): Promise<PermissionState | 'unknown'> {
  try {
    return (await navigator.permissions.query({ name })).state
  } catch {
    return 'unknown'
  }
}

const isMediaKindExplained = (kind: MediaKind) => deviceStorage.read(markOf(kind)) === '1'

function markMediaKindsExplained(kinds: readonly MediaKind[]): void {
  for (const kind of kinds) deviceStorage.write(markOf(kind), '1')
}

export const isMediaPermissionExplained = () => deviceStorage.read(INCOMING_CALL_MARK) === '1'

export function markMediaPermissionExplained(): void {
  deviceStorage.write(INCOMING_CALL_MARK, '1')
}

/** Whoever has read the words before a first call is not shown the explainer sheet as well. */
export function markCallExplained(kind: CallKind): void {
  markMediaKindsExplained(kind === 'video' ? ['mic', 'camera'] : ['mic'])
}

/** Whether the capture may go on. Explains only what the browser is about to ask. */
export async function ensureMediaExplained(
  wanted: Record<MediaKind, boolean>,
  isStillWanted = () => true,
): Promise<boolean> {
  const kinds: MediaKind[] = []
  for (const kind of ['mic', 'camera'] as const) {
    if (!wanted[kind] || isMediaKindExplained(kind)) continue
    const state = await permissionStateOf(PERMISSIONS[kind])
    if (state !== 'granted' && state !== 'denied') kinds.push(kind)
  }
  if (kinds.length === 0) return true
  const ok = isStillWanted() && (await useMediaExplainerStore.getState().request(kinds))
  if (ok) markMediaKindsExplained(kinds)
  return ok
}

export async function callPermissionsGranted(kind: CallKind): Promise<boolean> {
  if ((await permissionStateOf('microphone')) !== 'granted') return false
  return kind !== 'video' || (await permissionStateOf('camera')) === 'granted'
}
