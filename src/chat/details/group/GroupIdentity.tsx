import { Camera, Check, Pencil, X } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { MutedChip } from '../mute/MutedChip.tsx'
import { useGroupChange } from './use-group-change.ts'
import { useGroupPicture } from './use-group-picture.ts'

interface GroupIdentityProps {
  conversation: Conversation
  isAdmin: boolean
}

/** The pictures and the name of a group, which its admins can change right there. */
export function GroupIdentity({ conversation, isAdmin }: GroupIdentityProps) {
  const { t, i18n } = useTranslation('chat')
  const [isEditing, setEditing] = useState(false)
  const name = conversation.title || t('window.fallbackGroup')
  const count = conversation.participants.length
  return (
    <div className="text-center">
      <Pictures conversation={conversation} isAdmin={isAdmin} name={name} />
      {isAdmin && isEditing ? (
        <GroupNameEditor conversation={conversation} close={() => setEditing(false)} />
      ) : (
        <div className="mt-2 flex items-center justify-center">
          <h3 className="min-w-0 text-display font-bold text-heading [overflow-wrap:anywhere]">
            <bdi>{name}</bdi>
          </h3>
          {isAdmin && (
            <IconButton
              aria-label={t('group.editName')}
              onClick={() => setEditing(true)}
              className="-me-3 text-teal"
            >
              <Pencil aria-hidden="true" size={18} />
            </IconButton>
          )}
        </div>
      )}
      <div className="mt-2 flex flex-wrap items-center justify-center gap-2 text-small text-text-muted">
        {t('window.members', { count, num: localizeDigits(count, i18n.language) })}
        <Chip>{t(conversation.isPublic === false ? 'group.privateChip' : 'group.publicChip')}</Chip>
        <MutedChip conversationId={conversation.conversationId} />
      </div>
    </div>
  )
}

/** A button that lies on a picture. */
const ON_PICTURE = 'rounded-pill border border-hairline bg-card shadow-card'

function Pictures({ conversation, isAdmin, name }: GroupIdentityProps & { name: string }) {
  const { t } = useTranslation('chat')
  const { avatarUrl, coverUrl } = conversation
  const avatar = useAssetUrl(avatarUrl)
  const cover = useAssetUrl(coverUrl)
  const { isBusy, isUploading, choose, fieldProps } = useGroupPicture(conversation.conversationId)
  const icon = (slot: 'avatar' | 'cover') =>
    isUploading(slot) ? <Spinner size={18} /> : <Camera aria-hidden="true" size={18} />
  return (
    <div className="relative -mx-4 pb-12">
      <div className="h-32 bg-sage-tint">
        {cover && <img src={cover} alt={t('group.cover')} className="size-full object-cover" />}
      </div>
      <input type="file" hidden {...fieldProps} />
      {isAdmin && (
        <IconButton
          aria-label={t('group.changeCover')}
          disabled={isBusy}
          onClick={() => choose('cover')}
          className={`absolute end-3 top-3 ${ON_PICTURE}`}
        >
          {icon('cover')}
        </IconButton>
      )}
      <div className="absolute inset-x-0 bottom-0 mx-auto size-24">
        <Avatar size={96} className="border-4 border-card">
          {avatar && <AvatarImage src={avatar} alt={name} />}
          <AvatarFallback>
            {[...(conversation.title || 'G')].slice(0, 2).join('').toUpperCase()}
          </AvatarFallback>
        </Avatar>
        {isAdmin && (
          <IconButton
            aria-label={t('group.changeAvatar')}
            disabled={isBusy}
            onClick={() => choose('avatar')}
            className={`qu-hit size-9 ${ON_PICTURE} absolute -bottom-1 -end-1`}
          >
            {icon('avatar')}
          </IconButton>
        )}
      </div>
    </div>
  )
}

interface GroupNameEditorProps {
  conversation: Conversation
  close: () => void
}

function GroupNameEditor({ conversation, close }: GroupNameEditorProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  // Null until somebody types: another admin may have given the group a new name meanwhile.
  const [typed, setTyped] = useState<string | null>(null)
  const name = typed ?? conversation.title ?? ''
  const { conversationId } = conversation
  const title = name.trim()
  const { isStill: isSaving, changeGroup } = useGroupChange(
    conversationId,
    t('group.toastNameUpdateFailed'),
    { holds: title === conversation.title ? undefined : { title }, close },
  )
  // Escape and a step back leave the editor before they leave the sheet.
  useOverlayCloser(true, close)

  function save(event: FormEvent): void {
    event.preventDefault()
    if (isSaving) return
    if (!title || title === conversation.title) {
      close()
      return
    }
    changeGroup({
      to: { title },
      send: () => ConversationAdminApi.updateConversation(conversationId, { title }),
      done: t('group.toastNameUpdated'),
    })
  }

  return (
    <form onSubmit={save} className="mt-2 flex items-center gap-1">
      <TextInput
        autoFocus
        aria-label={t('group.editName')}
        autoComplete="off"
        maxLength={200}
        value={name}
        readOnly={isSaving}
        onChange={(event) => setTyped(event.target.value)}
        className="h-tap"
      />
      <IconButton
        type="submit"
        aria-label={t('group.saveName')}
        disabled={isSaving}
        className="text-teal"
      >
        {isSaving ? <Spinner /> : <Check aria-hidden="true" size={20} />}
      </IconButton>
      <IconButton aria-label={common('actions.cancel')} onClick={close} className="text-text-muted">
        <X aria-hidden="true" size={20} />
      </IconButton>
    </form>
  )
}
