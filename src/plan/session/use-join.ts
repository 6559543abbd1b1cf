import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { Lifetime } from '#live/lifetime.ts'
import { askToEndOtherSessions } from '#live/session/owner.ts'
import { planApi } from '../api/plan-api.ts'
import {
  type HostedSessionState,
  hostedSessionPath,
  type JoinProblem,
  joinProblemOf,
} from './join-rules.ts'

type JoinFlow =
  | { kind: 'idle' | 'joining' }
  | { kind: 'failed'; problem: JoinProblem }
  | { kind: 'external_url'; url: string; href: string }

/** Joins a session: shows its link if it is held elsewhere, or else opens the page of our own rooms. */
export function useJoin(stepId: string, state: HostedSessionState, onRefresh: () => void) {
  const navigate = useNavigate()
  const [flow, setFlow] = useState<JoinFlow>({ kind: 'idle' })
  const running = useRef<Lifetime | null>(null)
  useEffect(() => () => running.current?.end(), [])

  async function join() {
    if (running.current) return
    const life = new Lifetime()
    running.current = life
    setFlow({ kind: 'joining' })
    try {
      const place = await life.wait(planApi.join(stepId))
      if (place.kind === 'external_url') return setFlow(place)
      // That page asks for the room again, as it must after a reload.
      if (await askToEndOtherSessions(stepId, life)) {
        await navigate(hostedSessionPath(stepId), { state })
      }
      setFlow({ kind: 'idle' })
    } catch (failure) {
      const { problem, refresh } = joinProblemOf(failure)
      setFlow({ kind: 'failed', problem })
      if (refresh) onRefresh()
    } finally {
      running.current = null
    }
  }

  return { flow, join, cancel: () => setFlow({ kind: 'idle' }) }
}
