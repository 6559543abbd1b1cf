import { createContext, useCallback, useContext } from 'react'
import { isProfileInaccessible } from '../api/errors.ts'
import { familyPersona, type GrowthPersona } from './permissions.ts'

/** Only a practitioner's view of a client provides one. */
export const GrowthPersonaContext = createContext<GrowthPersona>(familyPersona)

export const useGrowthPersona = () => useContext(GrowthPersonaContext)

/** Give it every failure: it tells a practitioner's view of those that mean the client is gone. */
export function useAccessLostHandler(): (failure: unknown) => void {
  const persona = useGrowthPersona()
  return useCallback(
    (failure) => {
      if (persona.persona === 'practitioner' && isProfileInaccessible(failure))
        persona.onAccessLost()
    },
    [persona],
  )
}
