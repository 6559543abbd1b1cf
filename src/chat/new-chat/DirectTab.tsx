import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { PeopleSearchField } from '#account/people/PeopleSearchField.tsx'
import type { PeopleSearch } from '#account/people/use-people-search.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import { Badge } from '#ui/controls/Badge.tsx'

interface DirectTabProps {
  search: PeopleSearch
  /** With whom a chat is being opened. */
  openingUserId: string | null
  onPick: (person: PersonMatch) => void
}

export function DirectTab({ search, openingUserId, onPick }: DirectTabProps) {
  const { t } = useTranslation()
  const contacts = useExistingContacts()
  return (
    <PeopleSearchField
      search={search}
      onPick={onPick}
      busyUserId={openingUserId}
      label={t('newChat.findByUsername')}
      placeholder="username"
      hint={t('newChat.directSearchHelper')}
      noOneFound={t('newChat.noOneFoundDirect')}
      trailing={({ uid }) => contacts.has(uid) && <Badge>{t('newChat.openChat')}</Badge>}
      resultsClass="max-h-[264px]"
    />
  )
}

/** Everybody with whom the person already talks alone. */
function useExistingContacts(): ReadonlySet<string> {
  const ownUserId = useAuthStore((state) => state.userId)
  const { data } = useConversationList()
  return useMemo(() => {
    const direct = (data?.conversations ?? []).filter(({ type }) => type === 'direct')
    const people = direct.flatMap(({ participants }) => participants.map(({ userId }) => userId))
    return new Set(people.filter((userId) => userId !== ownUserId))
  }, [data, ownUserId])
}
