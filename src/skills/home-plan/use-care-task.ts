import { useState } from 'react'
import { keepForms } from '#core/page/kept-forms.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useWrite } from '#ui/use-write.ts'
import type { AssessmentResult, NodeState } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { readPathAgain } from '../growth/keys.ts'
import { type CareTaskFollowUp, careTaskFollowUp } from '../growth/side-reads.ts'
import { stepSubjects, stepWrites } from '../step/writes.ts'
import { completingTask } from './writes.ts'

export interface CareTaskOptions {
  task: CarePlanItem
  personId: string
  profileId: string
  node: NodeState | undefined
  onDone: () => void
  onLearned: (result: AssessmentResult) => void
}

export type CareTask = ReturnType<typeof useCareTask>

/** The unsent notes, by task. They outlast their card: its step link leads to another screen. */
const notes = keepForms({ text: '' }, ({ text }) => text)

/** How a task stands, on its card and in its sheet. */
export function useCareTask({ task }: CareTaskOptions) {
  const { text } = notes.useForm(task.id)
  const [followUp, setFollowUp] = useState<CareTaskFollowUp | null>(null)
  const [madeHere, setMadeHere] = useState<CarePlanItem['completion']>(null)
  const completion = task.completion ?? madeHere
  const done = task.status === 'done' || completion !== null
  const note = text.trim()

  return {
    text,
    note,
    completion,
    done,
    disconnected: task.status === 'assigner_disconnected',
    paused: task.status === 'assigner_paused',
    followUp,
    setFollowUp,
    /** A note that came too late: somebody else had completed the task, and the service takes no second one. */
    unsentNote: done && note !== (completion?.note ?? '') ? note : '',
    setText: (text: string) => notes.change(task.id, { text }),

    /** Answers the note that the therapist has not got. */
    onCompleted(item: CarePlanItem, sent: string): string {
      const made = item.completion ?? { at: new Date().toISOString(), note: sent || null }
      setMadeHere(made)
      const typed = notes.formOf(task.id).text.trim()
      if (typed !== (made.note ?? '')) return typed
      notes.discard(task.id)
      return ''
    },
    onSheetClosed(): void {
      if (followUp?.kind === 'ask') setFollowUp(null)
      if (done) notes.discard(task.id)
    },
  }
}

/** Completing a task, and the question that may follow. Only its open sheet tells how they end. */
export function useCareTaskWrites(options: CareTaskOptions, state: CareTask) {
  const { task, personId, profileId, node } = options
  const { t } = useGrowthText()
  const isHere = useIsShown()
  const telling = { about: isolated(task.title), failed: t('growth.home.failed') }

  const completing = useWrite<CarePlanItem, string>(`task ${task.id}`, {
    ...telling,
    onSaved({ result, carries, isWanted }) {
      const unsent = state.onCompleted(result, carries)
      options.onDone()
      void careTaskFollowUp(task, node, state.disconnected || state.paused).then(
        (followUp) => isHere.current && state.setFollowUp(followUp),
      )
      if (isWanted) return
      if (!unsent) return toast.success(t('growth.home.saved'))
      const text = t('growth.home.noteNotSent', { note: isolated(unsent) })
      toast.error(text, { duration: Number.POSITIVE_INFINITY })
    },
  })
  const step = { profileId, nodeKey: task.nodeKey ?? '' }
  const learning = useWrite<AssessmentResult>(stepSubjects.standing(step), {
    ...telling,
    onSaved({ result }) {
      state.setFollowUp(null)
      options.onLearned(result)
    },
  })

  return {
    completing,
    learning,
    problem: state.followUp?.kind === 'ask' ? learning.problem : !state.done && completing.problem,
    complete: () =>
      void completing.write({
        ...completingTask(carePlanItems, personId, task.id, state.note),
        refresh: readPathAgain,
      }),
    sayLearned: () =>
      void learning.write(stepWrites(skillsApi, step).reportSeen(node?.lastEventAt ?? null)),
  }
}
