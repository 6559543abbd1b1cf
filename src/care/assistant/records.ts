/** The version of the text that the consent screen shows: a new text needs a new one. */
export const PRACTITIONER_AI_CONSENT_VERSION = 'practitioner-ai-v1'

/** Stands in addresses and cache keys for the thread that is about no particular child. */
export const GENERAL_THREAD_KEY = 'general'

export interface PractitionerConsent {
  status: string
  consentVersion?: string | null
}

/** A service that keeps no versions sends no `consentVersion`; null says that this person has accepted none. */
export function isPractitionerConsentValid(
  consent: PractitionerConsent | null | undefined,
): boolean {
  if (consent?.status !== 'ACCEPTED') return false
  const { consentVersion = PRACTITIONER_AI_CONSENT_VERSION } = consent
  return consentVersion === PRACTITIONER_AI_CONSENT_VERSION
}

export interface AssistantThreadRef {
  conversationRef: string
  created: boolean
  clientRef: string | null
}

export interface AssistantThread {
  conversationRef: string
  /** The child it is about; null for the general thread. */
  clientRef: string | null
  /** Its preview still holds the assistant's markers. */
  lastMessage: { preview: string } | null
  /** Empty when the service names none. */
  lastActivityAt: string
  unread: number
}

const ALL = 'practitioner-assistant'

export const practitionerAssistantKeys = {
  consent: [ALL, 'consent'] as const,
  thread: (clientRef?: string | null) => [ALL, 'thread', clientRef || GENERAL_THREAD_KEY] as const,
  threads: [ALL, 'threads'] as const,
  clients: [ALL, 'clients'] as const,
  active: [ALL, 'active'] as const,
  ended: [ALL, 'ended'] as const,
}
