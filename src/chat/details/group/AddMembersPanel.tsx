import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { PeopleSearchField } from '#account/people/PeopleSearchField.tsx'
import { usePeopleSearch } from '#account/people/use-people-search.ts'
import { rememberContact } from '#core/people/contact-names.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { PickedPeople } from '../../new-chat/PickedPeople.tsx'
import { useGroupChange } from './use-group-change.ts'

interface AddMembersPanelProps {
  conversation: Conversation
  ownUserId: string | null
  close: () => void
}

/** Finds people and brings them into the group together. */
export function AddMembersPanel({ conversation, ownUserId, close }: AddMembersPanelProps) {
  const { t, i18n } = useTranslation('chat')
  const { conversationId, participants } = conversation
  const [picked, setPicked] = useState<readonly PersonMatch[]>([])
  const count = picked.length
  const userIds = picked.map(({ uid }) => uid)
  const to = Object.fromEntries(userIds.map((userId) => [`member ${userId}`, true]))
  const { isStill: isAdding, changeGroup } = useGroupChange(
    conversationId,
    t('group.toastAddFailed'),
    { holds: count > 0 ? to : undefined, close },
  )
  const search = usePeopleSearch(
    useMemo(
      () =>
        new Set([
          ownUserId ?? '',
          ...participants.map(({ userId }) => userId),
          ...picked.map(({ uid }) => uid),
        ]),
      [ownUserId, participants, picked],
    ),
  )
  const num = localizeDigits(count, i18n.language)

  function pick(person: PersonMatch): void {
    setPicked([...picked, person])
    search.reset()
  }

  function add(): void {
    for (const person of picked) rememberContact(person.uid, person)
    const [{ displayName = null, username = '' } = {}] = picked
    changeGroup({
      to,
      send: () => ConversationAdminApi.addParticipants(conversationId, userIds),
      done:
        count === 1
          ? t('group.toastMemberAdded', { name: displayName || `@${username}` })
          : t('group.toastMembersAdded', { num }),
    })
  }

  return (
    <Card className="mb-3 space-y-3">
      <PeopleSearchField
        search={search}
        onPick={pick}
        disabled={isAdding}
        label={t('group.searchByUsername')}
        hidesLabel
        placeholder={t('group.searchByUsername')}
        noOneFound={t('group.noOneFound')}
        resultsClass="max-h-48"
      />
      {count > 0 && (
        <PickedPeople
          people={picked}
          removeLabel={(name) => t('group.removeFromSelection', { name })}
          onRemove={(userId) => setPicked(picked.filter(({ uid }) => uid !== userId))}
          disabled={isAdding}
        />
      )}
      <AppButton variant="brand" block busy={isAdding} disabled={count === 0} onClick={add}>
        {count === 0 ? t('group.addMembers') : t('group.addMembersCount', { count, num })}
      </AppButton>
    </Card>
  )
}
