import { accountDisplayName } from '../people/account-name.ts'
import type { IdentityMe } from '../session/auth-client.ts'

type Named = Pick<IdentityMe, 'displayName' | 'firstName' | 'lastName' | 'username'>

/** New accounts are called by their username until somebody gives them a name. */
export function nameIsUsername(name: string, username: string | undefined): boolean {
  const handle = username?.trim().toLowerCase()
  if (!handle) return false
  return name
    .trim()
    .toLowerCase()
    .split(/\s+/)
    .every((word) => word === handle)
}

export function hasProperName(me: Named): boolean {
  const name = accountDisplayName(me)
  return name !== '' && !nameIsUsername(name, me.username)
}

/** Whether somebody has yet to say their name. Nobody has to before the account was read. */
export function needsAccountSetup(me: Named | undefined): boolean {
  return me !== undefined && !hasProperName(me)
}
