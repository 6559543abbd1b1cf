import { useEffect } from 'react'
import { session, useAuthStore } from '../session/page-session.ts'
import { requestSignInCode, verifyOtp } from './sign-in.ts'

/** Who is signed in, and the ways in and out. */
export function useAuth() {
  const isAuthenticated = useAuthStore((state) => state.isAuthenticated)
  const isHydrating = useAuthStore((state) => state.isHydrating)
  const isLoading = useAuthStore((state) => state.isLoading)

  useEffect(() => {
    void session.checkAuth()
  }, [])

  return {
    isAuthenticated,
    isHydrating,
    isLoading,
    requestOtp: requestSignInCode,
    verifyOtp,
    logout: session.logout,
  }
}
