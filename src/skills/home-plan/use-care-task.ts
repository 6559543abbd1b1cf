import { useState } from 'react'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import type { Attempt, Outcome } from '../api/checked-write.ts'
import type { AssessmentResult, NodeState } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { type CareTaskFollowUp, careTaskFollowUp } from '../growth/side-reads.ts'
import { stepWrites } from '../step/writes.ts'
import { setTaskNote, useTaskNotes } from './task-notes.ts'
import { completeTask } from './writes.ts'

export interface CareTaskOptions {
  task: CarePlanItem
  personId: string
  profileId: string
  node: NodeState | undefined
  onDone: () => Promise<void>
  onLearned: (result: AssessmentResult) => void
}

export type CareTask = ReturnType<typeof useCareTask>

/** Completing a task, and the question that may follow. */
export function useCareTask(options: CareTaskOptions) {
  const { task, personId, profileId, node, onDone, onLearned } = options
  const { t } = useGrowthText()
  const isShown = useIsShown()
  const note = useTaskNotes((notes) => notes.get(task.id) ?? '')
  const [phase, setPhase] = useState<'idle' | 'busy' | 'failed'>('idle')
  const [followUp, setFollowUp] = useState<CareTaskFollowUp | null>(null)
  const [madeHere, setMadeHere] = useState<CarePlanItem['completion']>(null)
  const disconnected = task.status === 'assigner_disconnected'
  const paused = task.status === 'assigner_paused'
  const completion = task.completion ?? madeHere
  const done = task.status === 'done' || completion !== null

  async function run<Result>(
    write: (attempt: Attempt) => Promise<Outcome<Result>>,
    onSaved: (result: Result) => void | Promise<void>,
  ): Promise<void> {
    const isSamePerson = samePersonCheck()
    setPhase('busy')
    const outcome = await write({ isInDoubt: phase === 'failed', isSamePerson })
    if (!isSamePerson()) return
    if (outcome.kind === 'saved') await onSaved(outcome.result)
    else if (!isShown.current) toast.error(t('growth.home.failed'))
    setPhase(outcome.kind === 'saved' ? 'idle' : 'failed')
  }

  return {
    note,
    completion,
    done,
    disconnected,
    paused,
    followUp,
    busy: phase === 'busy',
    // A later read may show that it did arrive.
    failed: phase === 'failed' && (!done || followUp?.kind === 'ask'),
    /** Somebody else completed the task first, and the service takes no second note. */
    unsentNote: done && note.trim() !== (completion?.note ?? '') ? note.trim() : '',
    setNote: (text: string) => setTaskNote(task.id, text),

    complete: () =>
      run(
        (attempt) => completeTask(attempt, personId, task.id, note),
        async (item) => {
          const saved = item?.completion
          const next = await careTaskFollowUp(task, node, disconnected || paused)
          setMadeHere(saved ?? { at: new Date().toISOString(), note: note.trim() || null })
          setFollowUp(next)
          if (saved?.note === note.trim()) setTaskNote(task.id, '')
          const read = onDone()
          // Only that read tells whether the note has arrived, and the sheet stays until then.
          if (!saved) await read
        },
      ),

    sayLearned: (nodeKey: string) =>
      run(stepWrites(skillsApi, { profileId, nodeKey }).reportSeen, (result) => {
        setFollowUp(null)
        onLearned(result)
      }),
    sayNotYet: () => setFollowUp(null),

    onSheetClosed(): void {
      if (followUp?.kind === 'ask') setFollowUp(null)
      if (done) setTaskNote(task.id, '')
    },
  }
}
