import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { memberName } from '../../people/member-name.ts'
import { NameFace } from '../../people/NameFace.tsx'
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
            return (
              <ChoiceRow
                key={person.userId}
                type="radio"
                name="successor"
                leading={<NameFace name={name} letters={1} size={32} />}
                title={<bdi>{name}</bdi>}
                checked={person.userId === chosenId}
                disabled={isLeaving}
                onChange={() => setChosenId(person.userId)}
              />
            )
          })}
        </ListGroup>
      )}
    </ConfirmSheet>
  )
}
