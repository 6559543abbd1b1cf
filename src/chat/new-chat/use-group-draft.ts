import { useEffect, useMemo, useState } from 'react'
import { usePeopleSearch } from '#account/people/use-people-search.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { MAX_GROUP_NAME_LENGTH, MIN_GROUP_MEMBERS } from '#realtime/people/conversation-admin.ts'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import type { GroupRequest } from './new-chat-request.ts'

interface GroupDraft {
  name: string
  avatar: File | null
  cover: File | null
  members: PersonMatch[]
  isPublic: boolean
  adminOnlyMessages: boolean
}

const EMPTY: GroupDraft = {
  name: '',
  avatar: null,
  cover: null,
  members: [],
  isPublic: false,
  adminOnlyMessages: false,
}

/** A group that somebody is about to make. */
export function useGroupDraft() {
  const ownUserId = useAuthStore((state) => state.userId) ?? ''
  const [draft, setDraft] = useState(EMPTY)
  const { members, avatar, cover } = draft
  const search = usePeopleSearch(
    useMemo(() => new Set([ownUserId, ...members.map(({ uid }) => uid)]), [members, ownUserId]),
  )
  const title = draft.name.trim()
  const hasBegun = title !== '' || members.length > 0 || avatar !== null || cover !== null
  useEffect(() => (hasBegun ? holdPage() : undefined), [hasBegun])
  const change = (changes: Partial<GroupDraft>) => setDraft((now) => ({ ...now, ...changes }))

  return {
    ...draft,
    search,
    change,
    nameLength: title.length,
    isNameTooLong: title.length > MAX_GROUP_NAME_LENGTH,
    hasEnoughMembers: members.length >= MIN_GROUP_MEMBERS,

    addMember(person: PersonMatch): void {
      // The results leave out everybody who is in the group already.
      change({ members: [...members, person] })
      search.reset()
    },
    removeMember(userId: string): void {
      change({ members: members.filter(({ uid }) => uid !== userId) })
    },
    clear(): void {
      setDraft(EMPTY)
      search.reset()
    },

    request: (): GroupRequest => ({
      type: 'group',
      title,
      participantIds: members.map(({ uid }) => uid),
      memberContacts: members,
      ...(avatar && { avatarFile: avatar }),
      ...(cover && { coverFile: cover }),
      isPublic: draft.isPublic,
      adminOnlyMessages: draft.adminOnlyMessages,
    }),
  }
}

export type GroupDraftState = ReturnType<typeof useGroupDraft>
