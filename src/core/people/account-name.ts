import type { IdentityMe } from '../session/auth-client.ts'

type NamedAccount = Pick<IdentityMe, 'displayName' | 'firstName' | 'lastName'>

/** What the signed-in person is called; empty while that is not known. */
export function accountDisplayName(account: NamedAccount | undefined): string {
  const whole = account?.displayName?.trim()
  return whole || [account?.firstName, account?.lastName].filter(Boolean).join(' ').trim()
}

/** One Persian letter: two would join, and read as a word. */
export function accountInitials(name: string): string {
  const [first = '', second] = name.trim().split(/\s+/)
  if (/^[\u0600-\u06ff]/.test(first)) return first.charAt(0)
  const letters = second ? [first, second].map(([letter]) => letter) : [...first].slice(0, 2)
  return letters.join('').toUpperCase()
}
