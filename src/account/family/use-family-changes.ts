import { useMutation } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { toast } from '#ui/toast.ts'
import { familyMembersApi, type NewFamilyMember } from './family-members.ts'
import { FamilyMembersError } from './family-members-error.ts'
import { currentMembers, type FamilyMember } from './family-records.ts'
import { useInvalidateFamilyMembers } from './use-family-members.ts'

// Whoever uses these has loaded the texts of the namespace "family" that they show.

interface FamilyChange<Input> {
  write(input: Input): Promise<unknown>
  /** Whether these members show the change, for a write that got no answer. */
  isMade?(members: FamilyMember[], input: Input): boolean
  onDone?(input: Input): void
}

function isRefusal(failure: unknown): boolean {
  return failure instanceof FamilyMembersError && failure.status >= 400 && failure.status < 500
}

/** Runs until the list is read again, so that nothing is offered that has been done. */
function useFamilyChange<Input = void>({ write, isMade, onDone }: FamilyChange<Input>) {
  const readAgain = useInvalidateFamilyMembers()
  return useMutation({
    networkMode: 'always',
    async mutationFn(input: Input) {
      try {
        await write(input)
      } catch (failure) {
        if (!isMade || isRefusal(failure)) throw failure
        if (!isMade(currentMembers(await familyMembersApi.list()), input)) throw failure
      }
    },
    onSuccess(_, input) {
      onDone?.(input)
      return readAgain()
    },
    // The list that was acted on may be out of date.
    onError: () => void readAgain(),
  })
}

export function useInvitationAnswer(invitationId: string, senderName: string) {
  const { t } = useTranslation('family')
  return useFamilyChange<'accept' | 'decline'>({
    write: (word) =>
      word === 'accept'
        ? familyMembersApi.acceptInvitation(invitationId)
        : familyMembersApi.declineInvitation(invitationId),
    onDone(word) {
      if (word === 'accept') toast.success(t('invitations.accepted', { name: senderName }))
      else toast(t('invitations.declined'))
    },
  })
}

export function useAddFamilyMember() {
  return useFamilyChange<NewFamilyMember>({
    write: familyMembersApi.add,
    isMade: (members, added) => members.some(({ uid }) => uid === added.uid),
  })
}

export function useRenameFamilyMember(memberId: string) {
  const { t } = useTranslation('family')
  return useFamilyChange<string>({
    write: (label) => familyMembersApi.rename(memberId, label),
    isMade: (members, label) =>
      members.some((member) => member.memberId === memberId && member.label === label.trim()),
    onDone: () => toast.success(t('member.saved')),
  })
}

export function useRemoveFamilyMember(memberId: string) {
  const { t } = useTranslation('family')
  return useFamilyChange({
    write: () =>
      familyMembersApi.remove(memberId).catch((failure: FamilyMembersError) => {
        // Removed already, by an earlier try or on another device.
        if (failure.code !== 'NOT_FOUND') throw failure
      }),
    isMade: (members) => members.every((member) => member.memberId !== memberId),
    onDone: () => toast(t('member.removed')),
  })
}
