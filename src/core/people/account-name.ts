import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import type { IdentityMe } from '../session/auth-client.ts'

type NamedAccount = Pick<IdentityMe, 'displayName' | 'firstName' | 'lastName'>

/** What the signed-in person is called; empty while that is not known. */
export function accountDisplayName(account: NamedAccount | undefined): string {
  const whole = account?.displayName?.trim()
  const name = whole || [account?.firstName, account?.lastName].filter(Boolean).join(' ')
  return withoutDirectionOverrides(name).trim()
}

/**
 * One letter of each of the first two words, or two of the only one. Whole characters: half an emoji
 * would show as a box.
 */
export function firstLetters(text: string): string {
  const [first = '', second] = text.trim().split(/\s+/)
  const letters = second ? [first, second].map(([letter]) => letter) : [...first].slice(0, 2)
  return letters.join('').toUpperCase()
}

/** One Persian letter: two would join, and read as a word. */
export function accountInitials(name: string): string {
  const letters = firstLetters(name)
  return /^[\u0600-\u06ff]/.test(letters) ? letters.charAt(0) : letters
}
