import { useEffect } from 'react'
import { create } from 'zustand'
import type { ChildFormValue } from '#account/child/child-form.ts'
import { useIdentityMe } from '#core/cache/identity.ts'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'

/** A child that was typed before its account stood. */
interface KeptChild {
  /** The number that was being registered: nobody else may see what its owner has typed. */
  phone: string
  /** The account, once it has answered. */
  userId: string | null
  form: ChildFormValue
}

/**
 * Kept from the moment that the account is asked for, or that the registration ends without, until the child is
 * saved or left for later.
 */
const useKept = create<KeptChild | null>(() => null)
holdPageWhile(useKept, (kept) => kept !== null)
onSignOut('stores', forgetChild)

export function keepChild(phone: string, form: ChildFormValue): void {
  useKept.setState({ phone, userId: null, form }, true)
}

export function forgetChild(): void {
  useKept.setState(null, true)
}

function change(changes: Partial<KeptChild>): void {
  useKept.setState((kept) => kept && { ...kept, ...changes }, true)
}

export function changeChild(changes: Partial<ChildFormValue>): void {
  const form = useKept.getState()?.form
  if (form) change({ form: { ...form, ...changes } })
}

/** To be called once the account stands, and is signed in. */
export const claimChild = () => change({ userId: useAuthStore.getState().userId })

export const isChildKept = () => useKept.getState() !== null

/** What was typed, for a registration that has to begin again. */
export function childTypedFor(phone: string | undefined): ChildFormValue | null {
  const kept = useKept.getState()
  return kept && kept.phone === phone ? kept.form : null
}

/** What the signed-in person has typed. "unknown": whether they have is being found out. */
export function useKeptChild(): ChildFormValue | 'unknown' | null {
  const kept = useKept()
  const userId = useAuthStore((state) => state.userId)
  const { data: me, isFetching } = useIdentityMe()
  // A therapist's home would never show it.
  const isParent = usePersonas().personas.includes('guardian')
  const isTypist = kept?.userId ? kept.userId === userId : kept?.phone === me?.phone
  const isOwn = kept !== null && isParent && isTypist
  const isOthers = kept !== null && !isOwn && me !== undefined
  useEffect(() => (isOthers ? forgetChild() : undefined), [isOthers])
  if (isOwn) return kept.form
  return kept && !me && isFetching ? 'unknown' : null
}
