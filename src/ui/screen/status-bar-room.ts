import { featureFlags } from '#core/config/feature-flags.ts'

/**
 * The class that keeps a page clear of the phone's status bar where no bar of a layout does: signed
 * out, and in the family's layout around the list of chats.
 */
export function statusBarRoom(path: string): string {
  if (path.startsWith('/practitioner')) return ''
  return path.startsWith('/login/') || !featureFlags.assistantShell() ? 'pt-safe-top' : ''
}
