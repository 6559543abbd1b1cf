/*
 * Lists the people the user has blocked and lifts a block on request. The list comes from a shared
 * query; a row's button runs `lift`, which asks `unblock` for a plain yes or no, then either takes
 * the entry out of the held list or reads the list again. `pendingId` lets one request run at a
 * time. After the wait, `lift` goes on only if the person using the page is still the same, so a
 * late result doesn't touch someone else's list.
 */
import { Ban } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import {
  type BlockedUser,
  conversationSettingsApi,
} from '#realtime/conversations/conversations-client.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { Avatar, AvatarFallback } from '#ui/avatar/Avatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'
import {
  BLOCKED_USERS_KEY,
  blockedUserName,
  forgetBlockedUser,
  useBlockedUsers,
} from './blocked-users.ts'

/** Tells whether the person is unblocked now. */
async function unblock(userId: string, isSamePerson: () => boolean): Promise<boolean> {
  // Without a connection nothing is sent, so there is no lost answer to ask about below.
  if (!ChatV2Api.isConnected()) return false
  try {
    await ChatV2Api.unblockUserDirect(userId)
    return true
  } catch {
    // The status check would otherwise run for whoever is here now. If that check fails too, its
    // catch gives true, which counts as still blocked.
    if (!isSamePerson()) return false
    // Perhaps only the answer was lost; "still blocked" would then promise a safety that is gone.
    return !(await conversationSettingsApi.getBlockStatus(userId).catch(() => true))
  }
}

export function BlockedUsersSheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  // While the sheet is closed, it starts no read of its own.
  const { data: blocked, isError, refetch } = useBlockedUsers(sheet.open)
  const [pendingId, setPendingId] = useState<string | null>(null)

  async function lift(entry: BlockedUser) {
    setPendingId(entry.userId)
    // Taken before the wait, so that it remembers who pressed the button.
    const isSamePerson = samePersonCheck()
    const isUnblocked = await unblock(entry.userId, isSamePerson)
    if (!isSamePerson()) return
    if (isUnblocked) {
      forgetBlockedUser(entry.userId)
      toast.success(t('p8b.unblockToast', { name: blockedUserName(entry) }))
    } else {
      toast.error(t('p8b.unblockFailed'))
      // False can also mean that the outcome is unknown, so the rows are read again.
      void queryClient.invalidateQueries({ queryKey: BLOCKED_USERS_KEY })
    }
    setPendingId(null)
  }

  // Held rows win over an error: when a later read fails, the list stays, and the failure panel
  // appears only if there is no list at all.
  return (
    <SettingsSheet {...sheet} title={t('p8b.rowBlocked')} note={t('p8b.blockedFoot')}>
      {!blocked && isError && <LoadFailedPanel compact onRetry={() => void refetch()} />}
      {!blocked && !isError && (
        <MutedText role="status" className="py-8 text-center">
          {t('p8b.blockedLoading')}
        </MutedText>
      )}
      {blocked?.length === 0 && (
        <EmptyState
          icon={<Ban />}
          title={t('p8b.blockedEmptyTitle')}
          body={t('p8b.blockedEmptySub')}
          className="py-5"
        />
      )}
      {blocked && blocked.length > 0 && (
        <ListGroup variant="list" role="list">
          {blocked.map((entry) => (
            <BlockedRow
              key={entry.userId}
              entry={entry}
              pendingId={pendingId}
              onUnblock={() => void lift(entry)}
            />
          ))}
        </ListGroup>
      )}
    </SettingsSheet>
  )
}

interface BlockedRowProps {
  entry: BlockedUser
  /** Who is being unblocked; the others wait meanwhile. */
  pendingId: string | null
  onUnblock: () => void
}

function BlockedRow({ entry, pendingId, onUnblock }: BlockedRowProps) {
  const { t } = useTranslation('settings')
  const name = blockedUserName(entry)
  // Destructuring a string takes its first code point, so a simple emoji isn't cut in half; an
  // empty name gives '·'.
  const [initial = '·'] = name
  return (
    <ListRow
      role="listitem"
      wrap
      leading={
        <Avatar tone="neutral" className="grid">
          <AvatarFallback>{initial}</AvatarFallback>
        </Avatar>
      }
      title={
        <span className="line-clamp-2">
          <bdi>{name}</bdi>
        </span>
      }
      caption={t(entry.origin === 'room' ? 'p8b.blockedOriginRoom' : 'p8b.blockedOriginChat')}
      trailing={
        <AppButton
          size="sm"
          aria-label={`${t('p8b.unblock')} ${name}`}
          busy={pendingId === entry.userId}
          disabled={pendingId !== null}
          onClick={onUnblock}
        >
          {t('p8b.unblock')}
        </AppButton>
      }
    />
  )
}
