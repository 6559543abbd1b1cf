import { Search, UserPlus, X } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useIdentityMe } from '#core/cache/identity.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { MemberProfileSheet } from '../../people/MemberProfileSheet.tsx'
import { AddMembersPanel } from './AddMembersPanel.tsx'
import { type GroupMember, groupMembers, membersMatching } from './group-members.ts'
import { MemberRow } from './MemberRow.tsx'
import { useGroupChange } from './use-group-change.ts'

interface GroupMembersProps {
  conversation: Conversation
  ownUserId: string | null
  isAdmin: boolean
  closeSheet: () => void
}

/** Who is in a group, and what its admins may do about that. */
export function GroupMembers(props: GroupMembersProps) {
  const { conversation, ownUserId, isAdmin, closeSheet } = props
  const { t, i18n } = useTranslation('chat')
  const ownName = accountDisplayName(useIdentityMe().data)
  const members = useMemo(
    () => groupMembers(conversation, ownUserId, ownName),
    [conversation, ownUserId, ownName],
  )
  /** Null while the search is closed. */
  const [query, setQuery] = useState<string | null>(null)
  const [isAdding, setAdding] = useState(false)
  const [profiled, setProfiled] = useState<GroupMember | null>(null)
  const [memberToRemove, setMemberToRemove] = useState<GroupMember | null>(null)
  const { conversationId } = conversation
  const group = useGroupChange(conversationId, t('group.toastActionFailed'))
  const shown = query ? membersMatching(members, query) : members

  function remove({ person: { userId }, name }: GroupMember): void {
    setMemberToRemove(null)
    group.changeGroup({
      to: { [`member ${userId}`]: false },
      send: () => ConversationAdminApi.removeParticipant(conversationId, userId),
      done: t('group.toastRemoved', { name }),
    })
  }

  return (
    <section>
      <div className="mb-1 flex flex-wrap items-center gap-1">
        <h3 className="qu-micro mx-2 flex-1">
          {t('group.membersHeading', { num: localizeDigits(members.length, i18n.language) })}
        </h3>
        <FilterButton isOpen={query !== null} toggle={() => setQuery(query === null ? '' : null)} />
        {isAdmin && (
          <AppButton
            variant="text"
            size="sm"
            aria-expanded={isAdding}
            onClick={() => setAdding(!isAdding)}
          >
            <UserPlus aria-hidden="true" size={18} />
            {t('group.addMembers')}
          </AppButton>
        )}
      </div>
      {isAdmin && isAdding && (
        <AddMembersPanel
          conversation={conversation}
          ownUserId={ownUserId}
          close={() => setAdding(false)}
        />
      )}
      {query !== null && <FilterField query={query} onChange={setQuery} />}
      {shown.length === 0 && query ? (
        <NobodyMatches query={query.trim()} />
      ) : (
        <ListGroup>
          {shown.map((member) => (
            <MemberRow
              key={member.person.userId}
              {...{ ...group, member, conversation, ownUserId }}
              openProfile={() => setProfiled(member)}
              askToRemove={() => setMemberToRemove(member)}
            />
          ))}
        </ListGroup>
      )}
      <MemberProfileSheet
        open={profiled !== null}
        onOpenChange={() => setProfiled(null)}
        member={profiled?.person}
        role={profiled?.role}
        onBeforeNavigate={closeSheet}
      />
      <RemovalQuestion
        member={memberToRemove}
        close={() => setMemberToRemove(null)}
        remove={remove}
      />
    </section>
  )
}

function FilterButton({ isOpen, toggle }: { isOpen: boolean; toggle: () => void }) {
  const { t } = useTranslation('details')
  const Icon = isOpen ? X : Search
  return (
    <IconButton
      aria-label={t(isOpen ? 'membersSearchClear' : 'membersSearchAria')}
      onClick={toggle}
      className="text-teal"
    >
      <Icon aria-hidden="true" size={18} />
    </IconButton>
  )
}

interface FilterFieldProps {
  query: string
  onChange: (query: string) => void
}

function FilterField({ query, onChange }: FilterFieldProps) {
  const { t } = useTranslation('details')
  return (
    // The button above closes the search, and with it empties the field.
    <SearchInput
      autoFocus
      aria-label={t('membersSearchAria')}
      placeholder={t('membersSearchPh')}
      value={query}
      onChange={onChange}
      className="mb-2"
    />
  )
}

function NobodyMatches({ query }: { query: string }) {
  const { t } = useTranslation('details')
  return (
    <div role="status" className="px-2 py-3 text-center text-small">
      <p className="font-semibold [overflow-wrap:anywhere]">{t('noMemberResults', { q: query })}</p>
      <p className="text-text-muted">{t('noMemberHint')}</p>
    </div>
  )
}

interface RemovalQuestionProps {
  member: GroupMember | null
  close: () => void
  remove: (member: GroupMember) => void
}

function RemovalQuestion({ member, close, remove }: RemovalQuestionProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  return (
    <ConfirmSheet
      open={member !== null}
      onOpenChange={close}
      title={t('group.removeTitle', { name: member?.name })}
      description={t('group.removeDesc')}
      confirmLabel={t('group.remove')}
      cancelLabel={common('actions.cancel')}
      onConfirm={() => member && remove(member)}
    />
  )
}
