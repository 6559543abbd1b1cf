import { useMutation } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { familyMembersApi, type NewFamilyMember } from './family-members.ts'
import { FamilyMembersError } from './family-members-error.ts'
import { currentMembers, type FamilyMembersList } from './family-records.ts'
import { useInvalidateFamilyMembers } from './use-family-members.ts'

// Whoever uses these has loaded the texts of the namespace "family" that they show.

interface FamilyChange<Input> {
  write(input: Input): Promise<unknown>
  /** Whether this list shows the change, for a write that got no answer. */
  isMade(list: FamilyMembersList, input: Input): boolean
  onDone?(input: Input): void
}

function isRefusal(failure: unknown): boolean {
  return failure instanceof FamilyMembersError && failure.status >= 400 && failure.status < 500
}

/** Neither the write nor the read after it was answered: the change may have been made. */
class UnconfirmedChange extends Error {}

/** The text for a change that did not end well; `failed` where that is known. */
export function changeFailureKey<Key extends string>(failure: unknown, failed: Key) {
  return failure instanceof UnconfirmedChange ? ('unconfirmed' as const) : failed
}

/** Runs until the list is read again, so that nothing is offered that has been done. */
function useFamilyChange<Input = void>({ write, isMade, onDone }: FamilyChange<Input>) {
  const readAgain = useInvalidateFamilyMembers()
  return useMutation({
    networkMode: 'always',
    onMutate: samePersonCheck,
    async mutationFn(input: Input) {
      const isSamePerson = samePersonCheck()
      try {
        await write(input)
      } catch (failure) {
        if (isRefusal(failure) || !isSamePerson()) throw failure
        const list = await familyMembersApi.list().catch(() => null)
        if (!list) throw new UnconfirmedChange()
        if (!isMade(list, input)) throw failure
      }
    },
    onSuccess(_, input, isSamePerson) {
      if (isSamePerson()) onDone?.(input)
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
    isMade: ({ invitations }) => invitations.every((one) => one.invitationId !== invitationId),
    onDone(word) {
      if (word === 'accept') toast.success(t('invitations.accepted', { name: senderName }))
      else toast(t('invitations.declined'))
    },
  })
}

export function useAddFamilyMember() {
  return useFamilyChange<NewFamilyMember>({
    write: familyMembersApi.add,
    isMade: (list, added) => currentMembers(list).some(({ uid }) => uid === added.uid),
  })
}

export function useRenameFamilyMember(memberId: string) {
  const { t } = useTranslation('family')
  return useFamilyChange<string>({
    write: (label) => familyMembersApi.rename(memberId, label),
    isMade: (list, label) =>
      currentMembers(list).some(
        (member) => member.memberId === memberId && member.label === label.trim(),
      ),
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
    isMade: (list) => currentMembers(list).every((member) => member.memberId !== memberId),
    onDone: () => toast(t('member.removed')),
  })
}
