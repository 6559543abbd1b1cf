import { hasPractitionerAccepted } from '../familybot/practitioner-consent.ts'
import { hasAcceptedAssistant } from '../familybot/service.ts'
import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Route, route } from '../ground/router.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import { answerToFamily } from './family-script.ts'
import type { Messages } from './messages.ts'
import { answerToPractitioner } from './practitioner-script.ts'
import { type ChatStore, directId, type Message, notFound } from './store.ts'
import type { ChatWire } from './wire.ts'

const STEP_MS = 900

/** Answers from a script whoever has accepted it and writes to it alone. */
export function createAssistant(
  ground: Ground,
  store: ChatStore,
  wire: ChatWire,
  messages: Messages,
): Route[] {
  const { random } = ground

  function act(conversationId: string, kind: string, state: 'start' | 'stop'): void {
    wire.toMembers(conversationId, 'chat:activity', { userId: ASSISTANT_UID, kind, state })
  }

  function answer({ conversationId, body: question }: Message, isAskedAgain = false): void {
    const thread = store.threadOf(conversationId)
    const found = thread
      ? answerToPractitioner(ground, thread, question.trim())
      : answerToFamily(question.trim())
    const said = /[آ-ی]/.test(question) ? found.fa : found.en
    for (const [index, kind] of found.steps.entries()) {
      ground.after(STEP_MS * index, () => act(conversationId, kind, 'start'))
    }
    ground.after(STEP_MS * found.steps.length, () => {
      const last = found.steps.at(-1)
      if (last) act(conversationId, last, 'stop')
      if (found.breaksOff && !isAskedAgain) return
      const body = said.replace('{code}', random.id(6).toUpperCase())
      messages.write({ conversationId, senderId: ASSISTANT_UID, body })
    })
  }

  function isForAssistant({ conversationId, senderId }: Message): boolean {
    if (senderId === ASSISTANT_UID) return false
    if (store.threadOf(conversationId)) return hasPractitionerAccepted(ground, senderId)
    const isAlone = conversationId === directId(senderId, ASSISTANT_UID)
    return isAlone && hasAcceptedAssistant(ground, senderId)
  }

  messages.onMessage((message) => {
    if (isForAssistant(message)) answer(message)
  })

  return [
    route(
      'POST',
      '/chat-v2/bot/retry-turn',
      { bearer: true, body: { conversationId: text(), messageId: text() } },
      ({ caller, body }) => {
        store.open(body.conversationId, caller.uid)
        const message = store.message(body.messageId)
        if (message?.conversationId !== body.conversationId) throw notFound()
        if (isForAssistant(message)) answer(message, true)
      },
    ),
  ]
}
