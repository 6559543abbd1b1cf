import { createContext, useCallback, useContext } from 'react'
import { answeredStatusOf } from '#core/http/failure.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { familyPersona, type GrowthPersona } from './permissions.ts'

/** Who is looking: the family, unless a practitioner's view of a client provides its own. */
export const GrowthPersonaContext = createContext<GrowthPersona>(familyPersona)

export const useGrowthPersona = () => useContext(GrowthPersonaContext)

export const isRefusal = (failure: unknown) => [403, 404].includes(answeredStatusOf(failure) ?? 0)

/** Takes every failure, and tells a practitioner's view of those that may mean that its access has changed. */
export function useAccessLostHandler(): (failure: unknown) => void {
  const persona = useGrowthPersona()
  return useCallback(
    (failure) => {
      if (persona.persona === 'practitioner' && isRefusal(failure)) persona.onAccessLost()
    },
    [persona],
  )
}

/** A write whose refusals are also told to a practitioner's view. */
export function useAccessToldWrite() {
  const tell = useAccessLostHandler()
  return <Result, Known, Words>(one: Write<Result, Known, Words>): Write<Result, Known, Words> => {
    const told =
      <Args extends unknown[], Answer>(call: (...args: Args) => Answer | Promise<Answer>) =>
      async (...args: Args): Promise<Answer> => {
        try {
          return await call(...args)
        } catch (failure) {
          tell(failure)
          throw failure
        }
      }
    return {
      ...one,
      known: one.known && told(one.known),
      send: told(one.send),
      find: one.find && told(one.find),
    }
  }
}
