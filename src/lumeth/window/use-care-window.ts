import { useTranslation } from 'react-i18next'
import { create } from 'zustand'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { newClientMessageId } from '#realtime/operations/client-message-id.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { toast } from '#ui/toast.ts'
import { LumethConflictError, LumethUnavailableError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareVerb, CareWindow } from '../api/records.ts'
import { sideOf } from '../rules/window-rules.ts'
import { type Action, useAction } from '../use-action.ts'
import { showsAction } from './window-actions.ts'
import './texts.ts'

export type WindowControls = Omit<ReturnType<typeof useCareWindow>, 'state' | 'reload'>

/** The window has moved on, so the screen may offer what can no longer succeed. */
const isOvertaken = (failure: unknown) =>
  failure instanceof LumethConflictError || failure instanceof LumethUnavailableError

/** By group and text: a message that timed out may still arrive, and its repetition must be the same one. */
const messageIds = new Map<string, string>()
onSignOut('stores', () => messageIds.clear())

/** The windows that are being changed, also by a screen that was left. */
const useChanging = create<Readonly<Record<string, boolean>>>(() => ({}))
onSignOut('stores', () => useChanging.setState({}, true))

/** One care window and all that can be done with it, one thing at a time. */
export function useCareWindow(windowId: string) {
  const { t } = useTranslation('lumeth')
  const userId = useAuthStore((session) => session.userId)
  const { busy: isActing, run } = useAction()
  const isChanging = useChanging((windows) => windows[windowId] === true)
  const { state, reload, read, put } = useLoader(() => lumethApi.window(windowId), [windowId], {
    // Whoever comes back while a change travels reads too early, and again once it has ended.
    version: isChanging && !isActing,
  })
  const busy = isActing || isChanging

  const change = (work: (action: Action) => Promise<void>) =>
    run(async (action) => {
      useChanging.setState({ [windowId]: true })
      await work(action).finally(() => useChanging.setState({ [windowId]: false }))
    })

  const readAnew = () => reload({ quiet: true, outdated: true })
  const readIf = (isDone: (window: CareWindow) => boolean) => async () => {
    const window = await read()
    return isDone(window) ? window : null
  }

  async function tellFailure(
    { kind, failure }: { kind: 'failed' | 'unsure'; failure: unknown },
    text: string,
    { isSamePerson }: Action,
  ) {
    if (!isSamePerson()) return
    toast.error(kind === 'unsure' ? t('care.unsure') : text)
    if (kind === 'failed' && isOvertaken(failure)) await reload({ quiet: true })
  }

  const act = (verb: CareVerb, body?: Parameters<typeof lumethApi.act>[2], onDone?: () => void) =>
    change(async (action) => {
      const outcome = await action.checked<CareWindow | undefined>(
        () => lumethApi.act(windowId, verb, body).then(() => undefined),
        readIf((window) => showsAction(window, verb, userId)),
      )
      if (outcome.kind !== 'saved') return tellFailure(outcome, t('care.actionFailed'), action)
      if (!outcome.result) await readAnew()
      if (action.isSamePerson()) onDone?.()
    })

  const submitHandover = () =>
    change(async (action) => {
      const outcome = await action.checked(
        () => lumethApi.reportArrival(windowId),
        readIf((window) => {
          const { arrivalConfirmedAt, arrivalReportedAt } = window.handover
          return Boolean(sideOf(window, userId) === 'host' ? arrivalConfirmedAt : arrivalReportedAt)
        }),
      )
      if (!action.isSamePerson()) return
      if (outcome.kind === 'saved') return outcome.result.id ? put(outcome.result) : readAnew()
      const { failure } = outcome
      if (!(failure instanceof LumethConflictError))
        return tellFailure(outcome, t('handover.failed'), action)
      const isCurrent = await read().then(Boolean, () => false)
      if (!action.isSamePerson()) return
      if (failure.code === 'already_recorded') toast(t('handover.already'))
      else if (isCurrent) toast(t('handover.stale'))
      else toast.error(t('handover.failed'))
    })

  const rate = (stars: number, text: string, onSent: () => void) =>
    change(async (action) => {
      const outcome = await action.checked<unknown>(
        () => lumethApi.rateWindow(windowId, stars, text),
        readIf(({ ratings }) => ratings.mine),
      )
      if (outcome.kind !== 'saved') return tellFailure(outcome, t('care.rateFailed'), action)
      if (action.isSamePerson()) toast.success(t('care.rated'))
      onSent()
    })

  const tellParent = (conversationId: string, body: string, onSent: () => void) =>
    run(async ({ isSamePerson }) => {
      const message = `${conversationId} ${body}`
      const messageId = messageIds.get(message) ?? newClientMessageId()
      messageIds.set(message, messageId)
      const answer = await ChatV2Api.append({
        conversationId,
        type: 'text',
        body,
        messageId,
      }).catch(() => null)
      if (!isSamePerson()) return
      if (answer?.level !== 'accepted') return toast.error(t('care.tellParentFailed'))
      messageIds.delete(message)
      toast.success(t('care.tellParentSent'))
      onSent()
    })

  const checkPayment = () => run(readAnew)

  return { state, reload, busy, act, submitHandover, rate, tellParent, checkPayment }
}
