const MEDIA_ADDRESS = /^(https?:\/\/|blob:|data:)/

/** An address that came with a record or a link, if it may be shown or opened; else nothing. */
export function safeMediaUrl(address: string | null | undefined): string {
  return address && MEDIA_ADDRESS.test(address) ? address : ''
}
