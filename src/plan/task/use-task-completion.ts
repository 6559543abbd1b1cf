import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { queryKeys } from '#core/cache/query-keys.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { newUuid } from '#lib/write-ids.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { reportUploadFailure, type UploadFailure } from '#uploads/failures/upload-failure.ts'
import { PlanRefusedError, PlanUnavailableError } from '../api/errors.ts'
import { planApi } from '../api/plan-api.ts'
import type { AgendaStep } from '../api/records.ts'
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

type SendError = 'task.unavailable' | 'task.notAllowed' | 'error.markDone'

function sendErrorOf(failure: unknown): SendError {
  if (failure instanceof PlanUnavailableError) return 'task.unavailable'
  const isOthers = failure instanceof PlanRefusedError && failure.code === 'not_the_assignee'
  return isOthers ? 'task.notAllowed' : 'error.markDone'
}

/** Until the week is read again, which may fail, the task would ask to be done once more. */
function showCompleted(cache: QueryClient, stepId: string): void {
  cache.setQueriesData<AgendaStep[]>(
    { queryKey: queryKeys.plan.all, predicate: ({ queryKey }) => queryKey[4] === 'week' },
    (steps) => steps?.map((step) => (step.id === stepId ? { ...step, status: 'completed' } : step)),
  )
}

export type TaskCompletion = ReturnType<typeof useTaskCompletion>

export function useTaskCompletion(item: AgendaStep, live: boolean, onDone: () => void) {
  const stepId = item.id
  const isCompleted = item.status === 'completed'
  const { t } = useTranslation('plan')
  const cache = useQueryClient()
  const { attachment, attach, remove } = useAttachment(stepId)
  const { note, writeKey, mayBeRecorded } = taskDrafts.useForm(stepId)
  const [isSending, setSending] = useState(false)
  const [error, setError] = useState<SendError | null>(null)
  const [isAsking, setAsking] = useState(false)
  /** What the last attempt went with, or without. */
  const tried = useRef<TaskAttachment | null>(null)
  const isOpen = useIsShown()
  // Also when the other parent has completed the task meanwhile.
  const isRecorded = isCompleted && mayBeRecorded
  const holdsWork = (note.trim() !== '' || attachment !== null) && !isRecorded
  useEffect(() => (holdsWork ? holdPage() : undefined), [holdsWork])
  useEffect(() => (isRecorded ? () => taskDrafts.discard(stepId) : undefined), [isRecorded, stepId])

  async function send() {
    const isSamePerson = samePersonCheck()
    const attachmentRefs = attachment?.state === 'ready' ? [attachment.attachmentId] : []
    const key = writeKey || newUuid()
    taskDrafts.change(stepId, { writeKey: key })
    tried.current = attachment
    setSending(true)
    setError(null)
    const failed = await planApi
      .recordProgress(stepId, { note, attachmentRefs }, key)
      .then(() => null, sendErrorOf)
    if (!isSamePerson()) return
    if (!failed) {
      showCompleted(cache, stepId)
      taskDrafts.discard(stepId)
    }
    if (failed === 'error.markDone' && !isCompleted) {
      taskDrafts.change(stepId, { mayBeRecorded: true })
    }
    // Also when nobody knows what became of it: if it was recorded, the task turns completed.
    if (!failed || failed === 'error.markDone') {
      void cache.invalidateQueries({ queryKey: queryKeys.plan.all })
    }
    if (failed) {
      if (!isOpen.current) toast.error(t(failed))
      setError(failed)
      setSending(false)
      setAsking(false)
      return
    }
    const done = attachment?.state === 'failed' ? 'doneNoAttachToast' : 'doneToast'
    toast.success(t(`task.${live ? done : 'doneToastEnded'}`))
    if (isOpen.current) onDone()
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
    isSending,
    canSend: attachment?.state !== 'uploading' && error !== 'task.notAllowed',
    error,
    markDone,
    sendAgain: () => (attachment === tried.current ? void send() : markDone()),
    /** Whether to go on without the file that did not go up. */
    isAsking,
    stopAsking: () => setAsking(false),
    sendWithout: () => void send(),
  }
}
