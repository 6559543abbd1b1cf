import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { type HostedSession, useHostedSessionStore } from '#core/live/hosted-session-store.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { registerSessionEnd } from '#live/session/owner.ts'
import { useStage } from '#rooms/live/stage/use-stage.ts'
import { toast } from '#ui/toast.ts'
import { useLatest } from '#ui/use-latest.ts'
import { cancelHostedLeave, scheduleHostedLeave } from './hosted-leave.ts'

/** The stage of a plan's step, which counts as the running session for as long as it is shown. */
export function useHostedStage({ stepId, roomId, eventId }: HostedSession, onExit: () => void) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const hasLeft = useRef(false)
  const stage = useStage({
    roomId,
    eventId,
    owner: {
      kind: 'hosted',
      id: stepId,
      onEnd: leave,
      say: {
        deviceFailed: (description) => toast.error(t('micStartFailed'), { description }),
        backToListening: () => toast(t('backToListening')),
        joinedStage: () => toast.success(t('onStageToast')),
      },
      failed: () => t('actionFailed'),
    },
  })

  function leave(): void {
    if (hasLeft.current) return
    hasLeft.current = true
    stage.leave()
    onExit()
  }

  const latestLeave = useLatest(leave)
  const isDisplaced = useLatest(stage.isDisplaced)
  useEffect(() => {
    const { enterSession, exitSession } = useHostedSessionStore.getState()
    const isSamePerson = samePersonCheck()
    cancelHostedLeave(eventId)
    enterSession({ stepId, roomId, eventId })
    // Who still waits for the start is in no media room, and must make way for a call all the same.
    registerSessionEnd('hosted', () => latestLeave.current())
    return () => {
      exitSession(stepId)
      if (!hasLeft.current && !isDisplaced.current)
        scheduleHostedLeave(roomId, eventId, isSamePerson)
    }
  }, [stepId, roomId, eventId, latestLeave, isDisplaced])

  return { ...stage, leave }
}
