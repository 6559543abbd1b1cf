import { profile } from '#core/config/profile.ts'
import { openExternal } from '#core/navigation/external-links.ts'

export type LegalDoc = 'terms' | 'privacy'

/** Who reads: each has the documents in their own part of the client. */
export type LegalViewer = 'signedOut' | 'guardian' | 'practitioner'

type LegalUrls = Record<LegalDoc, string>

const HOMES: Record<LegalViewer, string> = {
  signedOut: '/login',
  guardian: '',
  practitioner: '/practitioner',
}

/** The state of a link to a legal page, which then goes back to where it was opened. */
export const FROM_HERE = { back: true }

/** A document's page in the client; null when the build has it elsewhere, or not at all. */
export function legalRoute(
  doc: LegalDoc,
  viewer: LegalViewer,
  addresses: LegalUrls = profile.legalUrls,
): string | null {
  const address = addresses[doc]
  if (!address || /^https?:\/\//i.test(address)) return null
  return `${HOMES[viewer]}${address.startsWith('/') ? '' : '/'}${address}`
}

export function openLegalDoc(
  doc: LegalDoc,
  viewer: LegalViewer,
  navigate: (path: string, options: { state: typeof FROM_HERE }) => unknown,
  addresses: LegalUrls = profile.legalUrls,
): void {
  const path = legalRoute(doc, viewer, addresses)
  if (path) navigate(path, { state: FROM_HERE })
  else if (addresses[doc]) openExternal(addresses[doc])
}
