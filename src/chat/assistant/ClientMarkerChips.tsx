import { MessageCircle } from 'lucide-react'
import { useContext, useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { type KnownClient, PractitionerClientsContext } from '#care/assistant/clients-context.ts'
import { PRACTITIONER_CHAT } from '#core/navigation/tabs.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { extractOpenClientTargets } from '#lib/messages/assistant-markers.ts'
import { joinPathId } from '#lib/path-segment.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'

/** The clients whom an answer offers to open; none outside a practitioner's threads. */
export function useMarkedClients(answer: string): KnownClient[] {
  const clients = useContext(PractitionerClientsContext)
  return useMemo(() => {
    if (!clients) return []
    return extractOpenClientTargets(answer).flatMap(
      (target) => clients.find(({ childRef }) => childRef === target) ?? [],
    )
  }, [clients, answer])
}

/** Buttons that open clients. Their text comes with the page that provides these: no family fetches it. */
export function ClientMarkerChips({ clients }: { clients: readonly KnownClient[] }) {
  const { t } = useTranslation('skills')
  const navigate = useNavigate()
  return (
    <div className="mt-2 flex flex-wrap gap-2 pb-1">
      {clients.map(({ profileId, displayName }) => (
        <AppButton
          key={profileId}
          size="sm"
          className="max-w-full rounded-pill"
          onClick={(event) => {
            event.stopPropagation()
            void navigate(joinPathId(PRACTITIONER_CHAT, profileId))
          }}
        >
          <MessageCircle aria-hidden="true" size={16} className="flex-none text-teal" />
          <span className="truncate">
            {t('practitioner.assistant.openClient', { name: isolated(displayName) })}
          </span>
        </AppButton>
      ))}
    </div>
  )
}
