import { createContext } from 'react'

export interface KnownClient {
  profileId: string
  displayName: string
  childRef: string | null
}

/** Whom a chip in an answer can name. Null outside the threads of a practitioner's assistant. */
export const PractitionerClientsContext = createContext<readonly KnownClient[] | null>(null)
