import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { chatJumpStore } from '#core/conversation/chat-jump-store.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import type { AssistantPageCard } from '#lib/messages/assistant-pages.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { MessageText } from '../message/text/MessageText.tsx'

interface PageMarkerCardProps {
  card: AssistantPageCard
  messageId: string
  /** It is all that the message says. */
  isAlone: boolean
  /** Without buttons, as while messages are selected. */
  isInert: boolean
}

/** The assistant offers to open a page of the app, inside its own message. */
export function PageMarkerCard({ card, messageId, isAlone, isInert }: PageMarkerCardProps) {
  const { t } = useTranslation('chat')
  const navigate = useNavigate()
  const { active } = usePersonas()
  const isClosed = chatJumpStore((state) => state.closedCards.includes(messageId))
  const question = t('openPage.question', { page: t(`openPage.pages.${card.nameKey}`) })
  // Without its buttons the question is still what was said.
  if (isInert || isClosed || active !== 'guardian')
    return isAlone && <MessageText text={question} />

  const { leaveFrom, closeCard } = chatJumpStore.getState()
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps presses from the bubble around it.
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above.
    <div
      onClick={(event) => event.stopPropagation()}
      className="-mx-3.5 mt-2 border-t border-hairline px-3.5 pb-1 pt-2.5"
    >
      <p className="text-small font-semibold">{question}</p>
      <div className="mt-2 flex flex-wrap gap-2">
        <AppButton
          size="sm"
          onClick={() => {
            leaveFrom(messageId)
            void navigate(card.target)
          }}
        >
          {t('openPage.yes')}
        </AppButton>
        <AppButton size="sm" variant="text" onClick={() => closeCard(messageId)}>
          {t('openPage.no')}
        </AppButton>
      </div>
    </div>
  )
}
