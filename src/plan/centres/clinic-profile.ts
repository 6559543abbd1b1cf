import { trimmedName } from '#lib/direction-overrides.ts'
import { fieldsOf, numberOf, trimmedText } from '#lib/readers.ts'
import { safeHttpUrl } from '#lib/safe-http-url.ts'

export interface ClinicLogo {
  url: string
  width: number | null
  height: number | null
}

/** What a centre says about itself in public. */
export interface ClinicProfile {
  clinicId: string
  displayName: string | null
  address: string | null
  contactPhone: string | null
  contactEmail: string | null
  about: string | null
  /** The address as the centre wrote it, to be shown. */
  website: string | null
  /** The address to be linked: "https:host/x" would be read as a path of our own page. */
  websiteHref: string | null
  /** Without the "@". */
  instagram: string | null
  logo: ClinicLogo | null
}

const sideOf = (value: unknown) => (numberOf(value) > 0 ? numberOf(value) : null)

function normalizeLogo(value: unknown): ClinicLogo | null {
  const logo = fieldsOf(value)
  const url = safeHttpUrl(logo.url)
  if (!url?.startsWith('https:')) return null
  return { url, width: sideOf(logo.width), height: sideOf(logo.height) }
}

export function normalizeClinicProfile(value: unknown): ClinicProfile | null {
  const row = fieldsOf(value)
  const clinicId = trimmedText(row.clinicId)
  if (!clinicId) return null
  const website = trimmedName(row.website)
  const websiteHref = safeHttpUrl(website)
  return {
    clinicId,
    displayName: trimmedName(row.displayName),
    address: trimmedText(row.address),
    contactPhone: trimmedText(row.contactPhone),
    contactEmail: trimmedText(row.contactEmail),
    about: trimmedText(row.about),
    website: websiteHref && website,
    websiteHref,
    instagram: /^@?([\w.]{1,30})$/.exec(trimmedText(row.instagram) ?? '')?.[1] ?? null,
    logo: normalizeLogo(row.logo),
  }
}
