import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { formatTime } from '#ui/time/format.ts'

interface BubbleTimeProps {
  createdAt: string
  isOwn: boolean
  isEdited?: boolean
  /** Shows how far the message has come. */
  children?: ReactNode
}

/** The end of a bubble: beside a short text, below a long one. */
export function BubbleTime({ createdAt, isOwn, isEdited = false, children }: BubbleTimeProps) {
  const { t, i18n } = useTranslation('chat')
  return (
    <span
      className={`ms-auto inline-flex items-center gap-1 text-micro leading-[1.125rem] ${isOwn ? 'text-own-muted' : 'text-text-muted'}`}
    >
      {isEdited && <i>{t('message.edited')}</i>}
      <bdi dir="ltr">{formatTime(createdAt, i18n.language)}</bdi>
      {children}
    </span>
  )
}
