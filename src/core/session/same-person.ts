import { useAuthStore } from './page-session.ts'

/**
 * For work that outlasts its screen: tells later whether whoever is signed in now still is. The
 * next person on this device must neither hear of it nor find it in a cache.
 */
export function samePersonCheck(): () => boolean {
  const { userId } = useAuthStore.getState()
  return () => useAuthStore.getState().userId === userId
}
