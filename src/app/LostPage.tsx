import { useShellNavigation } from '#core/navigation/shell-navigation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { NotFoundPage } from '#ui/errors/NotFoundPage.tsx'

/** Stands outside the guard that opens what a notification leads to, so it does so itself. */
export function LostPage() {
  useShellNavigation(useAuthStore((state) => state.isAuthenticated))
  return <NotFoundPage />
}
