/*
 * Ties the chat creator to the running page: the shared cache, the system clock, the router for
 * opening a chat, and toasts for what the person is told. The user id and the address are handed
 * over as functions, since the creator compares them before and after its long steps.
 */
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { relationshipsApi } from '#realtime/people/people-directory.ts'
import { toast } from '#ui/toast.ts'
import { searchWithoutModal } from '#ui/url-modal.ts'
import { createChatCreator } from './create-chat.ts'
import { uploadGroupPicture } from './group-picture.ts'
import type { CreateChat } from './new-chat-request.ts'

export function useCreateChat(): CreateChat {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  // The creator remembers an attempt that was not answered. A new one on each render would forget
  // it, and a second try could then make the group twice.
  return useMemo(
    () =>
      createChatCreator({
        cache: queryClient,
        clock: systemClock,
        admin: ConversationAdminApi,
        upload: uploadGroupPicture,
        recordFriend: relationshipsApi.recordFriend,
        ownUserId: () => useAuthStore.getState().userId,
        // The address includes the query, where the modal stands, so closing the dialog while a
        // group is being made counts as going elsewhere.
        place: () => location.href,
        async open(conversationId) {
          // In the place of the open dialog: a step back must not open that again.
          const replace = searchWithoutModal(location.search, 'new-chat') !== null
          await navigate(`/chat/${conversationId}`, { replace })
        },
        tell: {
          noPeer: () => toast.error(t('layout.newChat.selectParticipant')),
          notCreated: (message) => toast.error(message || t('layout.newChat.createFailed')),
          noPictures: (reason) => {
            // The reason stands in brackets, inside a sentence.
            const detail = reason.replace(/\.$/, '')
            toast.warning(t('layout.newChat.imagesFailed', { detail }))
          },
        },
      }),
    [t, navigate],
  )
}
