import { useTranslation } from 'react-i18next'
import { useIdentityMe } from '#core/cache/identity.ts'
import { accountDisplayName, accountInitials } from '#core/people/account-name.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'

/** The signed-in person's name, or "User" until it is known. */
export function useAccountName(): string {
  const { t } = useTranslation('auth')
  return accountDisplayName(useIdentityMe().data) || t('user')
}

interface AccountFaceProps {
  size: number
  /** Stands in for the picture, in place of the initials. */
  letter?: string
}

/** The signed-in person's own picture. */
export function AccountFace({ size, letter }: AccountFaceProps) {
  const src = useAssetUrl(useIdentityMe().data?.avatarUrl)
  const name = useAccountName()
  return (
    <Avatar aria-hidden="true" size={size} tone="neutral">
      {src && <AvatarImage src={src} />}
      <AvatarFallback>{letter ?? accountInitials(name)}</AvatarFallback>
    </Avatar>
  )
}
