import { create } from 'zustand'
import type { RefreshRecord, SessionUser } from './claims.ts'

export interface AuthState {
  user: SessionUser | null
  userId: string | null
  token: string | null
  refreshToken: RefreshRecord | null
  serverProof: string | null
  identityExist: boolean
  settings: Record<string, unknown>
  isAuthenticated: boolean
  /** The stored session has not been looked at yet. */
  isHydrating: boolean
  isLoading: boolean
  /** The last session has ended without a wish of whoever uses this tab: they have to be told. */
  wasEnded: boolean
}

const SIGNED_OUT = {
  user: null,
  userId: null,
  token: null,
  refreshToken: null,
  serverProof: null,
  identityExist: false,
  settings: {},
  isAuthenticated: false,
} satisfies Partial<AuthState>

interface AuthActions {
  setAuth(
    user: SessionUser,
    userId: string,
    token: string,
    refreshToken: RefreshRecord,
    serverProof: string,
    identityExist: boolean,
    settings: Record<string, unknown>,
  ): void
  clearAuth(wasEnded?: boolean): void
  setHydrating(isHydrating: boolean): void
  setLoading(isLoading: boolean): void
}

/** Who is signed in, for every screen to read. Only the session writes here. */
export function createAuthStore() {
  return create<AuthState & AuthActions>()((set) => ({
    ...SIGNED_OUT,
    isHydrating: true,
    isLoading: false,
    wasEnded: false,
    setAuth: (user, userId, token, refreshToken, serverProof, identityExist, settings) =>
      set({
        user,
        userId,
        token,
        refreshToken,
        serverProof,
        identityExist,
        settings,
        isAuthenticated: true,
      }),
    clearAuth: (wasEnded = false) => set({ ...SIGNED_OUT, wasEnded }),
    setHydrating: (isHydrating) => set({ isHydrating }),
    setLoading: (isLoading) => set({ isLoading }),
  }))
}
