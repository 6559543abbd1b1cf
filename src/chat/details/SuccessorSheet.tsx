import { Check } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { AvatarFallback } from '#ui/avatar/AvatarFallback.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { memberName } from './group-members.ts'
import { otherParticipants } from './group-roles.ts'

interface SuccessorSheetProps {
  open: boolean
  onClose: () => void
  conversation: Conversation
  ownUserId: string | null
  isLeaving: boolean
  onConfirm: (successorId: string) => void
}

/** Asks the last admin who will look after the group. */
export function SuccessorSheet(props: SuccessorSheetProps) {
  const { open, onClose, conversation, ownUserId, isLeaving, onConfirm } = props
  const { t } = useTranslation('chat')
  const [chosenId, setChosenId] = useState<string | null>(null)
  const others = otherParticipants(conversation, ownUserId)
  return (
    <ConfirmSheet
      open={open}
      onOpenChange={() => {
        setChosenId(null)
        onClose()
      }}
      title={t('group.successorTitle')}
      description={t(others.length > 0 ? 'group.successorDesc' : 'group.successorNobody')}
      confirmLabel={t(isLeaving ? 'group.leaving' : 'group.handOverAndLeave')}
      cancelLabel={t('group.stay')}
      busy={isLeaving}
      confirmDisabled={chosenId === null}
      onConfirm={() => chosenId && onConfirm(chosenId)}
    >
      {others.length > 0 && (
        <ListGroup role="radiogroup" aria-label={t('group.successorTitle')}>
          {others.map((person) => {
            const name = memberName(person)
            const isChosen = person.userId === chosenId
            return (
              <label
                key={person.userId}
                className={`relative flex min-h-[3.25rem] items-center gap-3 px-4 py-2 transition-colors duration-fast ${isChosen ? 'bg-sage-tint' : 'hover:bg-page'}`}
              >
                <Avatar aria-hidden="true" size={32}>
                  <AvatarFallback>{[...name][0]?.toUpperCase()}</AvatarFallback>
                </Avatar>
                <bdi className="min-w-0 flex-1 truncate font-medium">{name}</bdi>
                <input
                  type="radio"
                  name="successor"
                  aria-label={name}
                  checked={isChosen}
                  disabled={isLeaving}
                  onChange={() => setChosenId(person.userId)}
                  // Invisible, but as large as the row: whoever explores the screen by touch finds it.
                  className="peer absolute inset-0 size-full opacity-0"
                />
                <span
                  aria-hidden="true"
                  className="pointer-events-none absolute inset-0 -outline-offset-2 outline-teal-bright peer-focus-visible:outline peer-focus-visible:outline-2"
                />
                {isChosen && <Check aria-hidden="true" size={20} className="text-sage-text" />}
              </label>
            )
          })}
        </ListGroup>
      )}
    </ConfirmSheet>
  )
}
