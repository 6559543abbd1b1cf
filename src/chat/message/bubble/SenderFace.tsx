/*
 * Shows the brand mark for the assistant and an avatar for anybody else, and makes either a button
 * when a profile can be opened.
 */
import { useTranslation } from 'react-i18next'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'

interface SenderFaceProps {
  userId: string
  name: string
  avatarUrl: string | null | undefined
  isAssistant: boolean
  onOpenProfile?: (userId: string) => void
}

export function SenderFace({
  userId,
  name,
  avatarUrl,
  isAssistant,
  onOpenProfile,
}: SenderFaceProps) {
  const { t } = useTranslation('chat')
  // Hooks must run on every render, so the assistant passes null here instead of skipping the
  // call.
  const picture = useAssetUrl(isAssistant ? null : avatarUrl)
  const face = isAssistant ? (
    <BrandRoundMark className="text-[2rem]" />
  ) : (
    <PersonAvatar size={32} name={name} src={picture} />
  )
  // Without a handler the bare face is returned, which adds no stop for the keyboard.
  if (!onOpenProfile) return face
  return (
    <button
      type="button"
      aria-label={t('message.viewProfile', { name })}
      onClick={() => onOpenProfile(userId)}
      className="qu-hit block rounded-pill"
    >
      {face}
    </button>
  )
}
