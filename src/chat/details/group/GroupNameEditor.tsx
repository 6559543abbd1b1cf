import { Check, X } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { changeGroup } from './change-group.ts'

interface GroupNameEditorProps {
  conversation: Conversation
  close: () => void
}

export function GroupNameEditor({ conversation, close }: GroupNameEditorProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const [name, setName] = useState(conversation.title ?? '')
  const [isSaving, setSaving] = useState(false)
  // Escape and a step back leave the editor before they leave the sheet.
  useOverlayCloser(true, close)

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault()
    const title = name.trim()
    if (!title || title === conversation.title || isSaving) {
      close()
      return
    }
    setSaving(true)
    const isSaved = await changeGroup(
      () => ConversationAdminApi.updateConversation(conversation.conversationId, { title }),
      { done: t('group.toastNameUpdated'), failed: t('group.toastNameUpdateFailed') },
    )
    setSaving(false)
    if (isSaved) close()
  }

  return (
    <form onSubmit={(event) => void save(event)} className="mt-2 flex items-center gap-1">
      <TextInput
        autoFocus
        aria-label={t('group.editName')}
        autoComplete="off"
        maxLength={200}
        value={name}
        onChange={(event) => setName(event.target.value)}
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
