import { useTranslation } from 'react-i18next'
import { newInList } from '#core/writes/new-in-list.ts'
import { CannotTellError } from '#core/writes/press.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { familyMembersApi, type NewFamilyMember } from './family-members.ts'
import { FamilyMembersError } from './family-members-error.ts'
import { currentMembers, type FamilyMember } from './family-records.ts'
import { useFamilyMembers, useInvalidateFamilyMembers } from './use-family-members.ts'

// Whoever uses these has loaded the texts of the namespace "family" that they show.

const readMembers = async () => currentMembers(await familyMembersApi.list())

const isCalled = (member: FamilyMember, label: string) =>
  member.label === withoutDirectionOverrides(label).trim()

/** Whether the service no longer knows the id, perhaps because the same call has got through before. */
const isGone = (failure: unknown) =>
  failure instanceof FamilyMembersError && failure.code === 'NOT_FOUND'

/**
 * An invitation that has gone was accepted, declined, withdrawn or has ended, here or elsewhere: nobody can
 * tell which, unless the service has taken this very answer.
 */
export function useInvitationAnswer(invitationId: string, senderName: string, onDone?: () => void) {
  const { t } = useTranslation('family')
  const { data } = useFamilyMembers()
  const isOpen = !data || data.invitations.some((one) => one.invitationId === invitationId)
  const refresh = useInvalidateFamilyMembers()
  const answering = useWrite<unknown, 'accept' | 'decline'>(`family invitation ${invitationId}`, {
    about: senderName,
    failed: t('invitations.failed'),
    onSaved({ carries }) {
      if (carries === 'accept') toast.success(t('invitations.accepted', { name: senderName }))
      else toast(t('invitations.declined'))
      onDone?.()
    },
  })
  const closed = t('invitations.closed', { name: senderName })
  return {
    ...answering,
    isOpen,
    problem: answering.problem && !isOpen ? closed : answering.problem,
    answer: (word: 'accept' | 'decline') =>
      answering.write({
        carries: word,
        second: 'nothing',
        send: async () =>
          word === 'accept'
            ? familyMembersApi.acceptInvitation(invitationId)
            : familyMembersApi.declineInvitation(invitationId),
        refresh,
      }),
  }
}

const addErrorOf = (failure: unknown) => {
  const code = failure instanceof FamilyMembersError ? failure.code : 'generic'
  return `add.errors.${code === 'NOT_FOUND' ? 'generic' : code}` as const
}

/** `typed` is what the sheet holds now. `onAdded` is called only while that sheet is still there. */
export function useAddFamilyMember(typed: NewFamilyMember, name: string, onAdded: () => void) {
  const { t } = useTranslation('family')
  const refresh = useInvalidateFamilyMembers()
  const { uid, label, relation } = typed
  const adding = useWrite<unknown, NewFamilyMember>(`family member with account ${uid}`, {
    about: name,
    failed: (failure) => t(addErrorOf(failure)),
    holds: () => typed,
    onSaved({ isWanted }) {
      toast.success(t('add.done', { name }))
      if (isWanted) onAdded()
    },
  })
  return {
    ...adding,
    add: () =>
      adding.write({
        carries: typed,
        second: 'double',
        ...newInList(
          async () => (await readMembers()).map((one) => ({ id: one.memberId, ...one })),
          (one) => one.uid === uid && isCalled(one, label) && one.relation === relation,
        ),
        send: () => familyMembersApi.add(typed),
        refresh,
      }),
  }
}

export interface MemberName {
  label: string
}

/** `holds` tells what the form holds now. `onRenamed` is given the words that are saved. */
export function useRenameFamilyMember(
  { memberId, label: name }: FamilyMember,
  holds: () => Partial<MemberName> | undefined,
  onRenamed: (saved: Partial<MemberName>) => void,
) {
  const { t } = useTranslation('family')
  const refresh = useInvalidateFamilyMembers()
  const renaming = useWrite<unknown, Partial<MemberName>>(`family member ${memberId}`, {
    about: name,
    failed: t('member.saveFailed'),
    holds,
    onSaved({ carries }) {
      toast.success(t('member.saved'))
      onRenamed(carries)
    },
  })
  return {
    ...renaming,
    rename: (label: string) =>
      renaming.write({
        carries: { label },
        second: 'nothing',
        send: () => familyMembersApi.rename(memberId, label),
        async find() {
          const member = (await readMembers()).find((one) => one.memberId === memberId)
          if (!member) throw new CannotTellError()
          return isCalled(member, label)
        },
        refresh,
      }),
  }
}

/** `isWanted` says whether the sheet that has asked for the removal is still there. */
export function useRemoveFamilyMember(
  { memberId, label }: FamilyMember,
  onRemoved: (isWanted: boolean) => void,
) {
  const { t } = useTranslation('family')
  const refresh = useInvalidateFamilyMembers()
  const removing = useWrite(`place of family member ${memberId}`, {
    about: label,
    failed: t('member.removeFailed'),
    onSaved({ isWanted }) {
      toast(t('member.removed'))
      onRemoved(isWanted)
    },
  })
  return {
    ...removing,
    remove: () =>
      removing.write({
        carries: null,
        second: 'nothing',
        send: () => familyMembersApi.remove(memberId),
        // The member may be gone by an earlier try, or by another device.
        mayBeEcho: isGone,
        find: async () => (await readMembers()).every((one) => one.memberId !== memberId),
        refresh,
      }),
  }
}
