/** A UUID of random bytes: older engines, and pages without a secure origin, have no ready-made one. */
export function newUuid(): string {
  const bytes = Array.from(crypto.getRandomValues(new Uint8Array(16)))
  const digits = bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')
  return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12})$/, '$1-$2-4$3-8$4-$5')
}

/** An id to draw once for a write and send with every attempt: the service then counts them as one. */
export function newClientEventId(): string {
  return `app-${newUuid()}`
}

/** The options of a request that may be repeated under this key. */
export function idempotencyHeader(
  key?: string | null,
): { headers: Record<string, string> } | undefined {
  return key ? { headers: { 'Idempotency-Key': key } } : undefined
}
