import { useState } from 'react'
import type { MessageComposerProps } from '../message-composer-props.ts'

/**
 * The text of a sent message that is being corrected. It stays until the window ends the edit,
 * which it does only once the correction was accepted.
 */
export function useMessageEdit({
  editingMessageId = null,
  editingText = '',
  onEditTextChange,
  onSaveEdit,
}: MessageComposerProps) {
  const [given, setGiven] = useState({ editingMessageId, editingText })
  const [text, setText] = useState(editingText)
  const [savingId, setSavingId] = useState<string | null>(null)
  if (given.editingMessageId !== editingMessageId || given.editingText !== editingText) {
    setGiven({ editingMessageId, editingText })
    setText(editingText)
  }
  const isSaving = savingId !== null && savingId === editingMessageId

  return {
    isEditing: editingMessageId !== null,
    isSaving,
    text,
    change(next: string): void {
      setText(next)
      onEditTextChange?.(next)
    },
    async save(): Promise<void> {
      if (!onSaveEdit || !text.trim() || isSaving) return
      setSavingId(editingMessageId)
      try {
        await onSaveEdit(text)
      } catch (failure) {
        console.error('[composer] an edit was not saved', failure)
      } finally {
        setSavingId((id) => (id === editingMessageId ? null : id))
      }
    },
  }
}
