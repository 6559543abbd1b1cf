import { useEffect, useMemo, useReducer, useState } from 'react'
import { samePersonCheck } from '#core/session/same-person.ts'
import { isProfileInaccessible } from '#skills/api/errors.ts'
import { skillsApi } from '#skills/api/skills-api.ts'
import { useGrowthLoader } from '#skills/growth/loader.ts'
import type { PractitionerPersona } from '#skills/growth/permissions.ts'
import { discardFormerDrafts, listPractitionerClients } from '../clients/clients.ts'
import { markClientsStale } from '../clients/stale.ts'

const NONE: ReadonlySet<string> = new Set()

/**
 * One child, and what this practitioner may do there. Its owner is keyed by the profile. The family
 * can change this at any time, so it is read again with everything that is `opened`.
 */
export function useClient(profileId: string, opened: string) {
  const [isLost, setLost] = useState(false)
  const [version, raiseVersion] = useReducer((count: number) => count + 1, 0)
  const { state, reload } = useGrowthLoader(
    () =>
      skillsApi.overview(profileId).catch((failure) => {
        if (isProfileInaccessible(failure)) setLost(true)
        throw failure
      }),
    [profileId],
    opened,
  )
  const own = useGrowthLoader(() => skillsApi.ownConfirmations(profileId), [profileId], version)
  const mine = own.state.status === 'ready' ? own.state.data : NONE
  const overview = state.status === 'ready' ? state.data : null

  const persona = useMemo(
    (): PractitionerPersona | null =>
      overview && {
        persona: 'practitioner',
        level: overview.access.level,
        branches: overview.access.branches,
        mine,
        childRef: overview.subjectRef,
        // It may have been about a part, or a step that a link names wrongly: only the profile can tell.
        onAccessLost: () => void reload({ quiet: true }),
        onWritten: raiseVersion,
      },
    [overview, mine, reload],
  )

  useEffect(() => {
    if (!isLost) return
    markClientsStale()
    const isSamePerson = samePersonCheck()
    listPractitionerClients().then(
      (clients) => isSamePerson() && discardFormerDrafts(clients),
      // The page of all clients asks again.
      () => {},
    )
  }, [isLost])

  return { state, reload, isLost, persona, version, raiseVersion }
}
