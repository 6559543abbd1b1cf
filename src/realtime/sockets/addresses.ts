/** Whether the address is that of a development service, which has no certificate. */
const isLocal = (address: string) => /localhost|127\.0\.0\.1/.test(address)

const withScheme = (scheme: string, address: string) =>
  address.startsWith('http') ? address : `${scheme}://${address}`

const isPlain = (address: string) => address.startsWith('http://')
const isSecure = (address: string) => address.startsWith('https://')
const secured = (address: string) => address.replace('http://', 'https://')

/** Where conversations are created. */
export function creationAddress(address: string): string {
  if (isLocal(address)) return withScheme('http', address)
  return isPlain(address) || isSecure(address) ? address : `https://${address}`
}

/** The node that owns a conversation: browsers let no secure page call a plain address. */
export function conversationAddress(
  address: string,
  apiBaseUrl: string,
  isSecurePage: boolean,
): string {
  if (isLocal(address) || !isPlain(address) || !isSecurePage) return creationAddress(address)
  return isSecure(apiBaseUrl) ? apiBaseUrl : secured(address)
}

export function notificationsAddress(address: string): string {
  return isLocal(address) || !isPlain(address) ? creationAddress(address) : secured(address)
}
