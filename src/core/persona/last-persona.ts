import { deviceStorage } from '../page/storage.ts'
import { allowedPersonaCodes, type PersonaCode } from '../session/account-type.ts'

/** Survives sign-out: whoever returns to this device finds the home they left. */
const LAST_APC_KEY = 'quorel_last_apc'

export function rememberLastApc(code: string): void {
  if (code) deviceStorage.write(LAST_APC_KEY, code)
}

export function readLastApc(): string | null {
  return deviceStorage.read(LAST_APC_KEY)
}

/** The persona to ask for at sign-in, if there is a reason to prefer one. */
export function preferredPersonaCode(): PersonaCode | null {
  const allowed = allowedPersonaCodes()
  const last = readLastApc()
  const only = allowed.length === 1 ? allowed[0] : undefined
  return allowed.find((code) => code === last) ?? only ?? null
}
