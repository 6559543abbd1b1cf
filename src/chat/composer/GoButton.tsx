import { Mic, SendHorizontal } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Spinner } from '#ui/status/Spinner.tsx'
import { roundButtonClass } from './composer-classes.ts'

interface GoButtonProps {
  isEditing: boolean
  isSaving: boolean
  hasContent: boolean
  allowVoice: boolean
  onSend: () => void
  onRecord: () => void
}

/** Sends what is there; with nothing there, it records. Two quick taps do only the first of it. */
export function GoButton({
  isEditing,
  isSaving,
  hasContent,
  allowVoice,
  onSend,
  onRecord,
}: GoButtonProps) {
  const { t } = useTranslation('chat')
  const isRecorder = !isEditing && !hasContent && allowVoice
  if (isRecorder) {
    return (
      <button
        key="record"
        type="button"
        aria-label={t('composer.recordVoice')}
        onClick={onRecord}
        className={roundButtonClass}
      >
        <Mic aria-hidden="true" size={22} />
      </button>
    )
  }
  return (
    <button
      key="send"
      type="button"
      aria-label={t(isEditing ? 'composer.saveEdit' : 'composer.sendMessage')}
      aria-busy={isSaving || undefined}
      disabled={isSaving || (!isEditing && !hasContent)}
      // The field keeps the focus, and a phone its keyboard.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onSend}
      className={roundButtonClass}
    >
      {isSaving ? (
        <Spinner size={22} />
      ) : (
        <SendHorizontal aria-hidden="true" size={22} className="rtl:-scale-x-100" />
      )}
    </button>
  )
}
