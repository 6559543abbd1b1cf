import { MessageCircle, Phone, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { type CallKind, useStartCall } from '#core/live/call-slot.ts'
import { ActionTile } from '../people/ActionTile.tsx'

interface WaysToReachProps {
  write: () => void
  call: (kind: CallKind) => void
  /** Dims the calls: a press on one says why there is none now. */
  cannotCall?: boolean
}

/** Leads back to the messages, or calls whoever reads them. */
export function WaysToReach({ write, call, cannotCall }: WaysToReachProps) {
  const { t } = useTranslation('details')
  const hasCalls = useStartCall() !== null
  return (
    <div className="flex gap-2">
      <ActionTile icon={<MessageCircle />} label={t('actMessage')} onPress={write} />
      {hasCalls && (
        <>
          <ActionTile
            icon={<Phone />}
            label={t('actVoice')}
            isDimmed={cannotCall}
            onPress={() => call('audio')}
          />
          <ActionTile
            icon={<Video />}
            label={t('actVideo')}
            isDimmed={cannotCall}
            onPress={() => call('video')}
          />
        </>
      )}
    </div>
  )
}
