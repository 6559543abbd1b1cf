import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { chatJumpStore } from '#core/conversation/chat-jump-store.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import type { AssistantPageCard } from '#lib/messages/assistant-pages.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'

interface PageMarkerCardProps {
  card: AssistantPageCard
  messageId: string
}

/** The assistant offers to open a page of the app, inside its own message. */
export function PageMarkerCard({ card, messageId }: PageMarkerCardProps) {
  const { t } = useTranslation('chat')
  const navigate = useNavigate()
  const { active } = usePersonas()
  const isClosed = chatJumpStore((state) => state.closedCards.includes(messageId))
  if (isClosed || active !== 'guardian') return null

  const { leaveFrom, closeCard } = chatJumpStore.getState()
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps presses from the bubble around it.
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above.
    <div
      onClick={(event) => event.stopPropagation()}
      className="-mx-3.5 mt-2 border-t border-hairline px-3.5 pb-1 pt-2.5"
    >
      <p className="text-small font-semibold">
        {t('openPage.question', { page: t(`openPage.pages.${card.nameKey}`) })}
      </p>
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
