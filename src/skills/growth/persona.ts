import { createContext, useCallback, useContext } from 'react'
import { statusOf } from '#core/http/failure.ts'
import { SkillsApiError } from '../api/errors.ts'
import { familyPersona, type GrowthPersona } from './permissions.ts'

/** Only a practitioner's view of a client provides one. */
export const GrowthPersonaContext = createContext<GrowthPersona>(familyPersona)

export const useGrowthPersona = () => useContext(GrowthPersonaContext)

/** The plan service refuses with no error of our own kind. */
export const isRefusal = (failure: unknown) =>
  [403, 404].includes((failure instanceof SkillsApiError ? failure.status : statusOf(failure)) ?? 0)

/** Give it every failure: it tells a practitioner's view of those by which their access may be another. */
export function useAccessLostHandler(): (failure: unknown) => void {
  const persona = useGrowthPersona()
  return useCallback(
    (failure) => {
      if (persona.persona === 'practitioner' && isRefusal(failure)) persona.onAccessLost()
    },
    [persona],
  )
}
