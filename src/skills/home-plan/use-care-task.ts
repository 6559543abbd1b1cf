import { useState } from 'react'
import { keepForms } from '#core/page/kept-forms.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import type { AssessmentResult, NodeState } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { leftText, useGrowthText } from '../growth/growth-text.ts'
import { readPathAgain } from '../growth/keys.ts'
import { type CareTaskFollowUp, careTaskFollowUp } from '../growth/side-reads.ts'
import { stepSubjects, stepWrites } from '../step/writes.ts'
import { type CompletedTask, completingTask } from './writes.ts'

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

    onCompleted({ item, followUp }: CompletedTask, sent: string): void {
      const saved = item?.completion
      setMadeHere(saved ?? { at: new Date().toISOString(), note: sent || null })
      setFollowUp(followUp)
      if (saved && (saved.note ?? '') === note) notes.discard(task.id)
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
  const [isRead, setRead] = useState(true)
  const says = (_: unknown, isUnsure: boolean, away: unknown) => {
    if (away !== null) return leftText(t, task.title, isUnsure)
    return t(isUnsure ? 'growth.step.unsure' : 'growth.home.failed')
  }

  const completing = useWrite<CompletedTask, string>(`task ${task.id}`, {
    says,
    onSaved({ result, carries, isWanted }) {
      state.onCompleted(result, carries)
      options.onDone()
      // Only the read that follows tells whether the note has arrived, and the sheet stays until then.
      setRead(Boolean(result.item?.completion))
      if (isWanted) return
      const recorded = result.item?.completion
      if (carries && recorded && recorded.note !== carries) {
        toast.error(t('growth.home.noteNotSent', { note: isolated(carries) }))
      } else toast.success(t('growth.home.saved'))
    },
  })
  const step = { profileId, nodeKey: task.nodeKey ?? '' }
  const learning = useWrite<AssessmentResult>(stepSubjects.standing(step), {
    says,
    onSaved({ result }) {
      state.setFollowUp(null)
      options.onLearned(result)
    },
  })
  const findFollowUp = () => careTaskFollowUp(task, node, state.disconnected || state.paused)

  return {
    isCompleting: completing.isRunning && !(state.done && isRead),
    isLearning: learning.isRunning,
    problem: state.followUp?.kind === 'ask' ? learning.problem : !state.done && completing.problem,
    complete: () =>
      void completing.write({
        ...completingTask(carePlanItems, personId, task.id, state.note, findFollowUp),
        refresh: readPathAgain,
      }),
    sayLearned: () =>
      void learning.write(stepWrites(skillsApi, step).reportSeen(node?.lastEventAt ?? null)),
  }
}
