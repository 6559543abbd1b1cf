import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'

const ROLES = ['host', 'cohost', 'moderator'] as const

interface SenderNameProps {
  userId: string
  name: string
  role: string | null | undefined
  onOpenProfile?: (userId: string) => void
}

/** Stands above the first message of a run. */
export function SenderName({ userId, name, role, onOpenProfile }: SenderNameProps) {
  const { t } = useTranslation('chat')
  const shownRole = ROLES.find((one) => one === role)
  const content = (
    <>
      <bdi className="truncate">{name}</bdi>
      {shownRole && (
        <Badge tone={shownRole === 'moderator' ? 'info' : 'sage'} className="h-5">
          {t(`roomRole.${shownRole}`)}
        </Badge>
      )}
    </>
  )
  const look =
    'mb-0.5 flex max-w-full items-center gap-1.5 px-3.5 text-caption font-semibold leading-tight text-text-secondary'
  if (!onOpenProfile) return <p className={look}>{content}</p>
  return (
    // The face beside it does the same for the keyboard: one stop is enough.
    <button type="button" tabIndex={-1} onClick={() => onOpenProfile(userId)} className={look}>
      {content}
    </button>
  )
}
