import { createContext, useCallback, useContext } from 'react'
import { statusOf } from '#core/http/failure.ts'
import { isProfileInaccessible, SkillsApiError } from '../api/errors.ts'
import { familyPersona, type GrowthPersona } from './permissions.ts'

/** Only a practitioner's view of a client provides one. */
export const GrowthPersonaContext = createContext<GrowthPersona>(familyPersona)

export const useGrowthPersona = () => useContext(GrowthPersonaContext)

/** The plan service refuses a former client's tasks with no error of our own kind. */
const isRefusedByPlan = (failure: unknown) =>
  !(failure instanceof SkillsApiError) && [403, 404].includes(statusOf(failure) ?? 0)

/** Give it every failure: it tells a practitioner's view of those that may mean the client is gone. */
export function useAccessLostHandler(): (failure: unknown) => void {
  const persona = useGrowthPersona()
  return useCallback(
    (failure) => {
      if (persona.persona !== 'practitioner') return
      if (isProfileInaccessible(failure) || isRefusedByPlan(failure)) persona.onAccessLost()
    },
    [persona],
  )
}
