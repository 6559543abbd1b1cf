import { LogOut, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { takeFailedComments } from '../../comments/use-comment-thread.ts'
import { discardUnsent } from '../../composer/unsent-messages.ts'
import { memberName } from '../../people/member-name.ts'
import { answeredOrGone, exitGroup } from './exit-group.ts'
import { groupRoleOf, isLastAdmin, otherParticipants } from './group-roles.ts'

interface GroupExitProps {
  conversation: Conversation
  ownUserId: string | null
  onExited: () => void
}

/** The ways out of a group: for one person, and for its owner also for everybody. */
export function GroupExit({ conversation, ownUserId, onExited }: GroupExitProps) {
  const { t } = useTranslation('chat')
  const { conversationId } = conversation
  const [question, setQuestion] = useState<'leave' | 'successor' | 'delete' | null>(null)
  const [isBusy, setBusy] = useState(false)
  const needsSuccessor = isLastAdmin(conversation, ownUserId)
  const isOwner = ownUserId !== null && groupRoleOf(conversation, ownUserId) === 'owner'
  const closeQuestion = () => setQuestion(null)

  async function exit(change: () => Promise<unknown>, done: string, failed: string) {
    if (isBusy) return
    setBusy(true)
    const askedAt = location.pathname
    const goOut = async (isSamePerson: () => boolean) => {
      await answeredOrGone(conversationId, change())
      // The next person may be in the same group, and writing there.
      if (!isSamePerson()) return
      // Before the list is read again: without the group, its page could only say "not found".
      if (location.pathname === askedAt) onExited()
      discardUnsent(conversationId)
      takeFailedComments(conversationId)
    }
    const isOut = await exitGroup(goOut, { done, failed })
    setBusy(false)
    return isOut
  }

  async function leave(successorId?: string): Promise<void> {
    const isOut = await exit(
      () => ConversationAdminApi.leaveConversation(conversationId, successorId),
      t('group.toastLeft'),
      t('group.toastLeaveFailed'),
    )
    // The choice of who takes over stays for another try.
    if (isOut || !successorId) closeQuestion()
  }

  async function end(): Promise<void> {
    await exit(
      () => ConversationAdminApi.deactivateConversation(conversationId),
      t('group.toastDeleted'),
      t('group.toastDeleteFailed'),
    )
    closeQuestion()
  }

  return (
    <div className="space-y-3">
      {needsSuccessor && <Notice>{t('group.lastAdminNotice')}</Notice>}
      <ListGroup variant="list">
        <ListRow
          icon={<LogOut className="rtl:-scale-x-100" />}
          tone="danger"
          chevron={false}
          title={t('group.leaveGroup')}
          onClick={() => setQuestion('leave')}
        />
        {isOwner && (
          <ListRow
            icon={<Trash2 />}
            tone="danger"
            chevron={false}
            wrap
            title={t('group.deleteGroup')}
            caption={t('group.deleteDesc')}
            onClick={() => setQuestion('delete')}
          />
        )}
      </ListGroup>
      <ConfirmSheet
        open={question === 'leave'}
        onOpenChange={closeQuestion}
        title={t('group.leaveTitle')}
        description={t(needsSuccessor ? 'group.leaveNeedsSuccessorDesc' : 'group.leaveDesc')}
        confirmLabel={
          needsSuccessor
            ? t('group.chooseSuccessorNext')
            : t(isBusy ? 'group.leaving' : 'group.leaveGroup')
        }
        cancelLabel={t('group.stay')}
        busy={isBusy}
        onConfirm={() => (needsSuccessor ? setQuestion('successor') : void leave())}
      />
      <SuccessorSheet
        open={question === 'successor'}
        onClose={closeQuestion}
        conversation={conversation}
        ownUserId={ownUserId}
        isLeaving={isBusy}
        onConfirm={(successorId) => void leave(successorId)}
      />
      <ConfirmSheet
        open={question === 'delete'}
        onOpenChange={closeQuestion}
        title={t('group.deleteTitle')}
        description={t('group.deleteConfirmDesc')}
        confirmLabel={t(isBusy ? 'group.deleting' : 'group.delete')}
        cancelLabel={t('group.keepOpen')}
        busy={isBusy}
        onConfirm={() => void end()}
      />
    </div>
  )
}

interface SuccessorSheetProps {
  open: boolean
  onClose: () => void
  conversation: Conversation
  ownUserId: string | null
  isLeaving: boolean
  onConfirm: (successorId: string) => void
}

/** Asks the last admin who will look after the group. */
function SuccessorSheet(props: SuccessorSheetProps) {
  const { open, onClose, conversation, ownUserId, isLeaving, onConfirm } = props
  const { t } = useTranslation('chat')
  const [chosenId, setChosenId] = useState<string | null>(null)
  const others = otherParticipants(conversation, ownUserId)
  // Whoever was chosen may have left meanwhile.
  const successor = others.find(({ userId }) => userId === chosenId)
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
      confirmDisabled={!successor}
      onConfirm={() => successor && onConfirm(successor.userId)}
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
