/*
 * Lets somebody pick an image for a group's avatar or cover, uploads it and stores its address in
 * the group. A press notes the slot and opens the file picker; the picked file is checked, and
 * then changeGroup runs the upload and the update as one write. Both slots share that write, so
 * being busy holds for the two together, while isUploading tells which one is under way.
 */
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { samePersonCheck } from '#core/session/same-person.ts'
import { newUuid } from '#lib/write-ids.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { toast } from '#ui/toast.ts'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { pictureFault, uploadGroupPicture } from '../../new-chat/group-picture.ts'
import { useGroupChange } from './use-group-change.ts'

const SLOTS = {
  avatar: { field: 'avatarUrl', done: 'group.toastAvatarUpdated' },
  cover: { field: 'coverUrl', done: 'group.toastCoverUpdated' },
} as const

type Slot = keyof typeof SLOTS

/** Changes the two pictures of a group, one at a time. */
export function useGroupPicture(conversationId: string) {
  const { t } = useTranslation('chat')
  // The file arrives in a later callback that knows nothing of the slot, so the slot waits here. A
  // ref does, as nothing drawn depends on it.
  const chosenSlot = useRef<Slot>('avatar')
  const { changing, isStill, changeGroup } = useGroupChange(
    conversationId,
    t('group.toastUploadFailed'),
  )
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => change(chosenSlot.current, file))

  function change(slot: Slot, file: File): void {
    const fault = pictureFault(file)
    if (fault) {
      toast.error(t(fault === 'notAnImage' ? 'group.toastChooseImage' : 'group.toastImageTooLarge'))
      return
    }
    const { field, done } = SLOTS[slot]
    // Shared by send and isDone: the address exists only after the upload, so it cannot be part of
    // what is asked for at the start.
    let stored: string | null = null
    changeGroup({
      // Each picture is another one.
      to: { [field]: newUuid() },
      async send() {
        // Taken before the upload, which may last long. If somebody else has signed in by its end,
        // the group is not updated in their name.
        const isSamePerson = samePersonCheck()
        stored = await uploadGroupPicture(file, conversationId, slot)
        if (!isSamePerson()) return
        await ConversationAdminApi.updateConversation(conversationId, { [field]: stored })
      },
      // Without the null check, a group that has no picture could pass as done before the upload
      // has given an address.
      isDone: (group) => stored !== null && group[field] === stored,
      done: t(done),
    })
  }

  return {
    isBusy: isStill,
    // What is being changed is keyed by field, so a new cover marks coverUrl and leaves the avatar
    // unmarked.
    isUploading: (slot: Slot) => SLOTS[slot].field in changing,
    fieldProps,
    choose(slot: Slot): void {
      chosenSlot.current = slot
      openFilePicker({ accept: 'image/*' })
    },
  }
}
