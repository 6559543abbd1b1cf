import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { toast } from '#ui/toast.ts'
import { useFilePicker } from '../../composer/attachments/use-file-picker.ts'
import { PICTURES, pictureFault, uploadGroupPicture } from '../../new-chat/group-picture.ts'
import { changeGroup } from './change-group.ts'

type Slot = 'avatar' | 'cover'

const SLOTS = {
  avatar: { field: 'avatarUrl', done: 'group.toastAvatarUpdated' },
  cover: { field: 'coverUrl', done: 'group.toastCoverUpdated' },
} as const

/** Changes the two pictures of a group, one at a time. */
export function useGroupPicture(conversationId: string) {
  const { t } = useTranslation('chat')
  const chosenSlot = useRef<Slot>('avatar')
  const [uploading, setUploading] = useState<Slot | null>(null)
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => {
    if (file) void change(chosenSlot.current, file)
  })

  async function change(slot: Slot, file: File): Promise<void> {
    const fault = pictureFault(file)
    if (fault) {
      toast.error(t(fault === 'notAnImage' ? 'group.toastChooseImage' : 'group.toastImageTooLarge'))
      return
    }
    const { field, done } = SLOTS[slot]
    setUploading(slot)
    await changeGroup(
      async (isSamePerson) => {
        const stored = await uploadGroupPicture(file, conversationId, slot)
        if (!isSamePerson()) return
        await ConversationAdminApi.updateConversation(conversationId, { [field]: stored })
      },
      { done: t(done), failed: t('group.toastUploadFailed') },
    )
    setUploading(null)
  }

  return {
    uploading,
    fieldProps,
    choose(slot: Slot): void {
      chosenSlot.current = slot
      openFilePicker(PICTURES)
    },
  }
}
