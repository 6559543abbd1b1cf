import { useCallback, useState } from 'react'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useUrlModal } from '#ui/url-modal.ts'
import { useLatest } from '#ui/use-latest.ts'
import type { ConversationFacts } from './conversation-facts.ts'

/** What lies over an open chat: some of it stands in the page's address, the rest only here. */
export function useWindowSheets(
  conversationId: string,
  facts: ConversationFacts,
  embedded: boolean,
) {
  const groupDetails = useUrlModal('group-settings')
  const gallery = useUrlModal('media-gallery')
  const navigate = useNavigate()
  const [isDirectDetailsOpen, setDirectDetailsOpen] = useState(false)
  const [memberId, setMemberId] = useState<string | null>(null)
  const [infoMessageId, setInfoMessageId] = useState<string | null>(null)

  function openSharedMedia(): void {
    const queryKey = queryKeys.files.chatV2Media(conversationId)
    void queryClient.invalidateQueries({ queryKey })
    gallery.open()
  }

  const openDetails = useLatest(() => {
    if (facts.isGroupLike) groupDetails.open()
    else if (facts.isDirect && !facts.isAssistant) setDirectDetailsOpen(true)
    else openSharedMedia()
  })

  return {
    // The screen around an embedded chat answers to this address itself.
    groupDetails: { ...groupDetails, isOpen: groupDetails.isOpen && !embedded },
    gallery,
    isDirectDetailsOpen,
    setDirectDetailsOpen,
    memberId,
    setMemberId,
    infoMessageId,
    setInfoMessageId,
    openSharedMedia,
    openDetails: useCallback(() => openDetails.current(), [openDetails]),
    leaveChat: useCallback(() => void navigate('/'), [navigate]),
  }
}

export type WindowSheets = ReturnType<typeof useWindowSheets>
