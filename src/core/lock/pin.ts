export const PIN_LENGTH = 4

/** A pause in which the last dot is seen filled, before the answer comes. */
export const PIN_CHECK_DELAY_MS = 180

/** The keypad's cells in reading order, three in a row; one stays empty. */
export const PIN_KEYPAD_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '', '0', 'del']

export function bytesToBase64(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes))
}

export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0))
}

export function randomBytes(length: number): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(length))
}

/** The salt enters as its Base64 text: locks already stored on devices were made that way. */
export async function hashPin(pin: string, salt: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(`${salt}:${pin}`))
  return bytesToBase64(new Uint8Array(digest))
}
