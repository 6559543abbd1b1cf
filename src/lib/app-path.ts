/** Addresses inside the app, and the persona that they name. */

const LONGEST_PATH = 2048

export const pageOrigin = () => globalThis.location?.origin ?? ''

export const pathOf = ({ pathname, search, hash }: URL) => `${pathname}${search}${hash}`

const isUnsafe = (character: string) =>
  character === '\\' || character < ' ' || character === '\u007f'

/**
 * The path, when it stays inside the app. A browser takes "//host" for another site, and also finds
 * one in "/.//host", once the dot is resolved.
 */
export function appRelativePath(value: unknown, origin = pageOrigin()): string | null {
  if (typeof value !== 'string' || value.length > LONGEST_PATH) return null
  if (!value.startsWith('/') || value.startsWith('//') || [...value].some(isUnsafe)) return null
  try {
    const url = new URL(value, origin)
    return url.origin === origin && !url.pathname.startsWith('//') ? pathOf(url) : null
  } catch {
    return null
  }
}

/** The persona behind a code; "guardian" is the client's own word for a family. */
export function personaOf(code: unknown): 'family' | 'practitioner' | null {
  if (code === 'family' || code === 'guardian') return 'family'
  return code === 'practitioner' ? code : null
}

export function personaFromQuery(query: string): 'guardian' | 'practitioner' | null {
  const persona = personaOf(new URLSearchParams(query).get('apc'))
  return persona === 'family' ? 'guardian' : persona
}

/** An address that opens in this persona's home. */
export const openingAs = (apc: 'family' | 'practitioner', path: string): string =>
  `${path}${path.includes('?') ? '&' : '?'}apc=${apc}`

export function stripApcParam(query: string): string {
  const params = new URLSearchParams(query)
  params.delete('apc')
  const rest = params.toString()
  return rest ? `?${rest}` : ''
}
