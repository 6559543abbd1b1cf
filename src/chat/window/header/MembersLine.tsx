import { Fragment } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { firstNamesOfOthers } from '../conversation-facts.ts'

interface MembersLineProps {
  conversation: Conversation
  userId: string | null
}

/** How many belong to a conversation, and a few of their names. */
export function MembersLine({ conversation, userId }: MembersLineProps) {
  const { t, i18n } = useTranslation('chat')
  const { t: common } = useTranslation()
  const { participants, type } = conversation
  const count = participants.length
  const members = t('window.members', { count, num: localizeDigits(count, i18n.language) })
  if (type === 'room') return members

  const noName = common('states.unknownPerson')
  const { names, hasMore } = firstNamesOfOthers(conversation, userId, noName)
  const isMember = participants.some((person) => person.userId === userId)
  const shown = isMember ? [t('message.you'), ...names] : names
  if (shown.length === 0) return members
  return (
    <>
      {members} ·{' '}
      {shown.map((name, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: several people may have the same first name.
        <Fragment key={index}>
          {index > 0 && t('window.nameSeparator')}
          <bdi>{name}</bdi>
        </Fragment>
      ))}
      {hasMore && '…'}
    </>
  )
}
