import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { MentionMember } from '../../message/text/mentions.ts'

interface MentionPickerProps {
  id: string
  candidates: readonly MentionMember[]
  highlighted: number
  onChoose: (member: MentionMember) => void
}

export const mentionOptionId = (listId: string, index: number) => `${listId}-${index}`

/** The people whom "@" may mean. The keys are pressed in the field, which keeps the focus. */
export function MentionPicker({ id, candidates, highlighted, onChoose }: MentionPickerProps) {
  const { t } = useTranslation('chat')
  const list = useRef<HTMLDivElement>(null)
  useEffect(() => {
    list.current?.children[highlighted]?.scrollIntoView({ block: 'nearest' })
  }, [highlighted])
  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label={t('composer.mentionPickerLabel')}
      className="absolute inset-x-0 bottom-full z-float mb-2 max-h-64 overflow-y-auto overscroll-contain rounded-card border border-hairline bg-card p-1 shadow-float"
    >
      {candidates.map((member, index) => {
        const name = member.name?.trim()
        return (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the field passes its keys on.
          <div
            key={member.userId}
            id={mentionOptionId(id, index)}
            role="option"
            tabIndex={-1}
            aria-selected={index === highlighted}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => onChoose(member)}
            className="flex min-h-tap cursor-pointer items-center gap-3 rounded-sm px-2.5 hover:bg-page aria-selected:bg-sage-tint"
          >
            <span
              aria-hidden="true"
              className="grid size-8 flex-none place-items-center rounded-pill bg-cream-warm text-small font-semibold text-text-secondary"
            >
              {[...(name ?? '')][0] ?? '?'}
            </span>
            <bdi className="min-w-0 truncate">{name || member.userId}</bdi>
          </div>
        )
      })}
    </div>
  )
}
