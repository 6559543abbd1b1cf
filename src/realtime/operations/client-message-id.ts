/** The sender names each message, so that a repeated send can be told from a second message. */
export function newClientMessageId(): string {
  // Pages without a secure origin have no such function.
  if (typeof globalThis.crypto?.randomUUID === 'function') return crypto.randomUUID()
  const random = Math.floor(Math.random() * 1_000_000_000)
  return `m-${Date.now().toString(36)}-${random.toString(36)}`
}
