import type { ShellSlots } from '#shell/layout/shell-slots.ts'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { useMediaPreviewModal } from '#ui/url-modal.ts'

/** What the features put into the layouts. */
export const shellSlots: ShellSlots = {
  MediaViewer: lazyPart(
    () => import('#chat/media/viewer/MediaViewer.tsx').then((m) => m.MediaViewer),
    () => useMediaPreviewModal(),
  ),
  KeptChildStep: lazyScreen(() =>
    import('#shell/registration/KeptChildStep.tsx').then((m) => m.KeptChildStep),
  ),
  readRoomEvents: (roomId) =>
    import('#rooms/api/rooms-api.ts').then((m) => m.roomsApi.events(roomId)),
  PendingDeletionBanner: lazyPart(() =>
    import('#settings/deletion/PendingDeletionBanner.tsx').then((m) => m.PendingDeletionBanner),
  ),
}
