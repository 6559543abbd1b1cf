import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { readAgain } from '#core/cache/read-again.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { type ChatActionError, denialError } from '#realtime/operations/chat-errors.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { useWrite } from '#ui/use-write.ts'
import { LumethConflictError } from '../api/errors.ts'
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
  const { act, isActing, isStill } = useActions(windowId)
  const handover = useHandover(windowId)
  const rating = useRating(windowId)
  const message = useMessage(windowId)
  const payment = useOneAtATime()
  return {
    state,
    reload,
    busy: [isStill, handover.isStill, rating.isStill, message.isStill, payment.busy].includes(true),
    act,
    /** The window is out of date until it is read again: nothing that moves it can be pressed. */
    isActing,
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
  const subject = `care window ${windowId}`
  const { write, isBusy, isStill } = useWrite(subject, {
    about: t('care.windows'),
    failed: t('care.actionFailed'),
    onSaved: () => decisions.discard(windowId),
    onEarlier({ isWanted }) {
      if (isWanted) toast.warning(t('care.earlierChoice'), { id: subject, duration: Infinity })
      return isWanted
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
      async find({ beyond }) {
        const window = await lumethApi.window(windowId)
        const { priceToman = window.priceToman } = body
        outdated = showsAction(window, verb, userId) && window.priceToman === priceToman
        return beyond === 0 && outdated && window
      },
      refresh: () => readAgain(lumethKeys.window(windowId), { outdated }),
    })
  }

  return { act, isActing: isBusy, isStill }
}

function useRating(windowId: string) {
  const { t } = useTranslation('lumeth')
  const form = ratings.useForm(windowId)
  const [isSent, setSent] = useState(false)
  const { write, isStill } = useWrite<unknown, typeof form>(`care rating ${windowId}`, {
    about: t('care.windows'),
    failed: (failure) =>
      t(failure instanceof LumethConflictError ? 'care.alreadyRated' : 'care.rateFailed'),
    onSaved({ carries }) {
      toast.success(t('care.rated'))
      ratings.discard(windowId, carries)
      setSent(true)
    },
    // Beside the stars that were not sent the card says so itself.
    onEarlier({ isWanted }) {
      setSent(true)
      return isWanted
    },
    holds: () => ratings.formOf(windowId),
    hasNoPlace: true,
  })

  /** Each side rates once, and nobody can read how. */
  const hasRated = async () => (await lumethApi.window(windowId)).ratings.mine

  const send = () =>
    write({
      carries: form,
      second: 'double',
      isOnly: true,
      known: hasRated,
      send: () => lumethApi.rateWindow(windowId, form.stars, form.text.trim()),
      find: async ({ known, beyond }) => !known && beyond === 0 && hasRated(),
    })

  return { send, isStill, isSent }
}

function useMessage(windowId: string) {
  const { t } = useTranslation('lumeth')
  const [timesSent, setTimesSent] = useState(0)
  const { write, isStill } = useWrite<void, string>(`message about ${windowId}`, {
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
      async send(messageId) {
        const body = text.trim()
        const answer = await ChatV2Api.append({ conversationId, type: 'text', body, messageId })
        if (answer?.level === 'accepted') return
        if (!answer || answer.code === 'ACK_TIMEOUT') throw new Error('No answer has come')
        throw denialError(answer.code, answer.message, 'tell the parent')
      },
    })

  return { send, isStill, timesSent }
}
