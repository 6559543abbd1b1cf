import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { queryKeys } from '#core/cache/query-keys.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { newInList } from '#core/writes/new-in-list.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { reportUploadFailure, type UploadFailure } from '#uploads/failures/upload-failure.ts'
import { PlanRefusedError, PlanUnavailableError } from '../api/errors.ts'
import { planApi } from '../api/plan-api.ts'
import type { AgendaStep, StepProgress } from '../api/records.ts'
import { taskDrafts } from '../drafts.ts'
import { uploadTaskEvidence } from './task-evidence.ts'

export type TaskAttachment = { file: File } & (
  | { state: 'uploading'; percent: number }
  | { state: 'ready'; attachmentId: string }
  | { state: 'failed'; failure: UploadFailure }
)

/** At most one file. Its upload ends with its removal, or with the dialog. */
function useAttachment(stepId: string) {
  const [attachment, setAttachment] = useState<TaskAttachment | null>(null)
  const upload = useRef<AbortController | null>(null)
  useEffect(() => () => upload.current?.abort(), [])

  function remove() {
    upload.current?.abort()
    setAttachment(null)
  }

  async function attach(file: File) {
    remove()
    upload.current = new AbortController()
    const { signal } = upload.current
    const onProgress = (percent: number) => {
      if (!signal.aborted) setAttachment({ file, state: 'uploading', percent })
    }
    onProgress(0)
    try {
      const attachmentId = await uploadTaskEvidence(file, stepId, onProgress, signal)
      if (!signal.aborted) setAttachment({ file, state: 'ready', attachmentId })
    } catch (error) {
      if (signal.aborted) return
      setAttachment({ file, state: 'failed', failure: reportUploadFailure('task-evidence', error) })
    }
  }

  return { attachment, attach, remove }
}

function sendErrorOf(failure: unknown) {
  if (failure instanceof PlanUnavailableError) return 'task.unavailable'
  return isForOthers(failure) ? 'task.notAllowed' : 'error.markDone'
}

const isForOthers = (failure: unknown) =>
  failure instanceof PlanRefusedError && failure.code === 'not_the_assignee'

/** Shows the task as done at once: until the week is read again, it would ask to be done once more. */
function showCompleted(cache: QueryClient, stepId: string): void {
  cache.setQueriesData<AgendaStep[]>(
    { queryKey: queryKeys.plan.all, predicate: ({ queryKey }) => queryKey[4] === 'week' },
    (steps) => steps?.map((step) => (step.id === stepId ? { ...step, status: 'completed' } : step)),
  )
}

interface Entry {
  note: string
  attachmentRefs: string[]
}

/** Knows the entry that was sent from one that the other parent records of the same task meanwhile. */
const isEntry =
  ({ note, attachmentRefs }: Entry) =>
  (one: StepProgress) =>
    (one.note?.trim() ?? '') === note.trim() && isSameContent(one.attachmentRefs, attachmentRefs)

export type TaskCompletion = ReturnType<typeof useTaskCompletion>

export function useTaskCompletion(item: AgendaStep, live: boolean, onDone: () => void) {
  const stepId = item.id
  const { t } = useTranslation('plan')
  const cache = useQueryClient()
  const { attachment, attach, remove } = useAttachment(stepId)
  const { note } = taskDrafts.useForm(stepId)
  const [isAsking, setAsking] = useState(false)
  /** The file that the last attempt was made with; null for one without. */
  const tried = useRef<TaskAttachment | null>(null)
  const entry = {
    note,
    attachmentRefs: attachment?.state === 'ready' ? [attachment.attachmentId] : [],
  }
  const holdsWork = note.trim() !== '' || attachment !== null
  useEffect(() => (holdsWork ? holdPage() : undefined), [holdsWork])

  const completion = useWrite<unknown, Entry>(`task ${stepId}`, {
    failed: (failure) => t(sendErrorOf(failure)),
    holds: () => ({ ...entry, note: taskDrafts.formOf(stepId).note }),
    onSaved({ carries, isWanted }) {
      forget(carries)
      const done = attachment?.state === 'failed' ? 'doneNoAttachToast' : 'doneToast'
      toast.success(t(`task.${live ? done : 'doneToastEnded'}`))
      // A file that was added since may still be on its way up.
      if (isWanted && attachment === tried.current) onDone()
    },
    onEarlier: ({ carries }) => forget(carries),
  })
  const { failure } = completion

  /** Leaves only what the entry that has arrived does not hold. */
  function forget({ note, attachmentRefs }: Entry): void {
    showCompleted(cache, stepId)
    taskDrafts.discard(stepId, { note })
    if (attachment?.state === 'ready' && attachmentRefs.includes(attachment.attachmentId)) remove()
  }

  async function send() {
    tried.current = attachment
    await completion.write({
      ...newInList(() => planApi.getProgress(stepId), isEntry(entry)),
      carries: entry,
      second: 'double',
      send: (key) => planApi.recordProgress(stepId, entry, key),
      refresh: () => cache.invalidateQueries({ queryKey: queryKeys.plan.all }),
    })
    setAsking(false)
  }

  /** A file is never left behind without the family's word. */
  const markDone = () => (attachment?.state === 'failed' ? setAsking(true) : void send())

  return {
    note,
    setNote: (text: string) => taskDrafts.change(stepId, { note: text }),
    attachment,
    attach,
    remove,
    holdsWork,
    isBusy: completion.isBusy,
    isStill: completion.isStill,
    canSend: attachment?.state !== 'uploading' && !isForOthers(failure),
    problem: completion.problem,
    isUnsure: completion.isUnsure,
    canSendAgain: failure instanceof PlanUnavailableError,
    markDone,
    sendAgain: () => (attachment === tried.current ? void send() : markDone()),
    /** The family is asked whether to go on without the file that did not go up. */
    isAsking,
    stopAsking: () => setAsking(false),
    sendWithout: () => void send(),
  }
}
