import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { readAgain } from '#core/cache/read-again.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { type ChatActionError, denialError } from '#realtime/operations/chat-errors.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { newClientMessageId } from '#realtime/operations/client-message-id.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareVerb } from '../api/records.ts'
import { useHandover } from '../handover/use-handover.ts'
import { lumethKeys } from '../keys.ts'
import { decisions, messages, ratings } from './unsent.ts'
import { showsAction } from './window-actions.ts'
import './texts.ts'

export type WindowControls = Omit<ReturnType<typeof useCareWindow>, 'state' | 'reload'>

/** One care window and all that can be done with it, one thing at a time. */
export function useCareWindow(windowId: string) {
  const key = lumethKeys.window(windowId)
  const { state, reload } = useLoader(key, () => lumethApi.window(windowId))
  const { act, isActing } = useActions(windowId)
  const handover = useHandover(windowId)
  const rating = useRating(windowId)
  const message = useMessage(windowId)
  const payment = useOneAtATime()
  return {
    state,
    reload,
    busy: [isActing, handover.busy, rating.busy, message.busy, payment.busy].includes(true),
    act,
    submitHandover: handover.record,
    rate: rating.send,
    hasRated: rating.isSent,
    tellParent: message.send,
    timesToldParent: message.timesSent,
    checkPayment: () => payment.alone(() => readAgain(key, { outdated: true })),
  }
}

function useActions(windowId: string) {
  const { t } = useTranslation('lumeth')
  const userId = useAuthStore((session) => session.userId)
  const { write, isRunning } = useWrite(`care window ${windowId}`, {
    about: t('care.windows'),
    failed: t('care.actionFailed'),
    onSaved({ isEarlier }) {
      decisions.discard(windowId)
      if (isEarlier) toast(t('handover.stale'))
    },
    hasNoPlace: true,
  })

  function act(verb: CareVerb, body: Parameters<typeof lumethApi.act>[2] = {}): Promise<void> {
    /** Set once the window has changed: what is shown must not stay if it cannot be read again. */
    let outdated = false
    return write({
      carries: { verb, body },
      // The first press may have moved the window on: a second one would be about what is no more.
      second: 'double',
      async send() {
        await lumethApi.act(windowId, verb, body)
        outdated = true
      },
      async find() {
        const window = await lumethApi.window(windowId)
        const { priceToman = window.priceToman } = body
        outdated = showsAction(window, verb, userId) && window.priceToman === priceToman
        return outdated ? window : null
      },
      refresh: () => readAgain(lumethKeys.window(windowId), { outdated }),
    })
  }

  return { act, isActing: isRunning }
}

function useRating(windowId: string) {
  const { t } = useTranslation('lumeth')
  const [isSent, setSent] = useState(false)
  const { write, isRunning } = useWrite(`care rating ${windowId}`, {
    about: t('care.windows'),
    failed: t('care.rateFailed'),
    onSaved() {
      toast.success(t('care.rated'))
      ratings.discard(windowId)
      setSent(true)
    },
    hasNoPlace: true,
  })

  const send = (stars: number, text: string) =>
    write({
      carries: { stars, text },
      // Each side rates once: other words would be refused, and the first ones taken for them.
      second: 'double',
      send: () => lumethApi.rateWindow(windowId, stars, text),
      find: async () => (await lumethApi.window(windowId)).ratings.mine,
    })

  return { send, busy: isRunning, isSent }
}

/** Ids by group and text: a message that timed out may still arrive, and is repeated as the same one. */
const messageIds = new Map<string, string>()
onSignOut('stores', () => messageIds.clear())

function useMessage(windowId: string) {
  const { t } = useTranslation('lumeth')
  const [timesSent, setTimesSent] = useState(0)
  const { write, isRunning } = useWrite<void, string>(`message about ${windowId}`, {
    about: t('care.tellParent'),
    failed(failure) {
      const isClosed = (failure as ChatActionError).code === 'CARE_GROUP_CLOSED'
      return t(isClosed ? 'care.tellParentClosed' : 'care.tellParentFailed')
    },
    onSaved({ carries }) {
      toast.success(t('care.tellParentSent'))
      messages.discard(windowId, { text: carries })
      setTimesSent((before) => before + 1)
    },
    hasNoPlace: true,
  })

  const send = (conversationId: string, text: string) =>
    write({
      carries: text,
      second: 'nothing',
      async send() {
        const body = text.trim()
        const message = `${conversationId} ${body}`
        const messageId = messageIds.get(message) ?? newClientMessageId()
        messageIds.set(message, messageId)
        const answer = await ChatV2Api.append({ conversationId, type: 'text', body, messageId })
        if (answer?.level !== 'accepted') {
          if (!answer || answer.code === 'ACK_TIMEOUT') throw new Error('No answer has come')
          throw denialError(answer.code, answer.message, 'tell the parent')
        }
        messageIds.delete(message)
      },
    })

  return { send, busy: isRunning, timesSent }
}
