import { Bell, BellOff, Search } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { useToday } from '#ui/time/use-today.ts'
import { MuteSheet } from './mute/MuteSheet.tsx'
import { muteUntilText } from './mute/mute-text.ts'
import { useMuteState } from './mute/use-mute-state.ts'

interface SearchAndNoticesProps {
  conversationId: string
  /** What the other person or the group is called. */
  name: string
  isGroup?: boolean
  openSearch: () => void
}

/** The rows that lead to the search in a conversation, and to what it may announce. */
export function SearchAndNotices(props: SearchAndNoticesProps) {
  const { conversationId, name, isGroup = false, openSearch } = props
  const { t, i18n } = useTranslation('details')
  const [isMuteOpen, setMuteOpen] = useState(false)
  const mute = useMuteState(conversationId)
  useToday()
  const muted = muteUntilText(mute?.muted, mute?.muteUntil, t, i18n.language)
  return (
    <>
      <ListGroup variant="list">
        <ListRow icon={<Search />} title={t('searchRow')} onClick={openSearch} />
        <ListRow
          icon={isGroup && !muted ? <Bell /> : <BellOff />}
          title={t(isGroup ? 'notifRow' : 'muteRow')}
          caption={
            <span className={muted ? 'font-semibold text-teal' : undefined}>
              {muted ?? t(isGroup ? 'notifOn' : 'muteOff')}
            </span>
          }
          onClick={() => setMuteOpen(true)}
        />
      </ListGroup>
      <MuteSheet
        open={isMuteOpen}
        onOpenChange={setMuteOpen}
        conversationId={conversationId}
        peerName={name}
        mute={mute}
      />
    </>
  )
}
