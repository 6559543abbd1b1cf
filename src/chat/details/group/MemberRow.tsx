import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { NameFace } from '../../people/NameFace.tsx'
import { useInView } from '../use-in-view.ts'
import { MemberMenu, type MemberMenuProps } from './MemberMenu.tsx'

interface MemberRowProps extends MemberMenuProps {
  openProfile: () => void
}

export function MemberRow(props: MemberRowProps) {
  const { member, ownUserId, openProfile } = props
  const { person, role, name, username } = member
  const { t } = useTranslation('chat')
  const isMe = person.userId === ownUserId
  const [ref, isNear] = useInView({ rootMargin: '300px' })
  const picture = useAssetUrl(isNear ? person.avatarUrl : null)
  return (
    <div ref={ref} className="flex items-center">
      <button
        type="button"
        aria-label={isMe ? t('group.viewYourProfile') : t('group.viewProfile', { name })}
        onClick={openProfile}
        className="flex min-h-[3.75rem] min-w-0 flex-1 items-center gap-3 py-2 pe-2 ps-4 text-start last:pe-4 transition-colors duration-fast -outline-offset-2 hover:bg-page"
      >
        <NameFace name={name} src={picture} tone={isMe ? 'neutral' : 'sage'} />
        <span className="min-w-0 flex-1">
          <span className="flex min-w-0 gap-1 font-medium leading-tight">
            <bdi className="truncate">{name}</bdi>
            {isMe && <span className="flex-none text-text-muted">{t('group.you')}</span>}
          </span>
          {username && (
            <span className="block truncate text-small text-text-muted">
              <bdi dir="ltr">@{username}</bdi>
            </span>
          )}
        </span>
        {role !== 'member' && <Badge tone="sage">{t('group.admin')}</Badge>}
      </button>
      <MemberMenu {...props} />
    </div>
  )
}
