import { Plus, Timer } from 'lucide-react'
import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useFilePicker } from '#ui/use-file-picker.ts'
import type { MentionMember } from '../message/text/mentions.ts'
import { AttachmentTray } from './attachments/AttachmentTray.tsx'
import { useAttachmentTray } from './attachments/use-attachment-tray.ts'
import { useDroppedFiles } from './attachments/use-dropped-files.ts'
import type { ComposerSheet } from './ComposerSheets.tsx'
import { fieldClass } from './composer-classes.ts'
import { GoButton } from './GoButton.tsx'
import { LoadedSheets } from './LoadedSheets.tsx'
import type { MessageComposerProps } from './message-composer-props.ts'
import type { DisappearingTimer } from './timer/disappearing-timers.ts'
import { TimerButton } from './timer/TimerButton.tsx'
import { ComposerBanners } from './typing/ComposerBanners.tsx'
import { ComposerInput } from './typing/ComposerInput.tsx'
import { useChatActivityEmitter } from './typing/chat-activity-emitter.ts'
import { useMessageEdit } from './typing/use-message-edit.ts'
import { changeUnsent, forgetSent, unsentIn, useUnsent } from './unsent-messages.ts'
import { RecordingBar } from './voice/RecordingBar.tsx'
import { useVoiceRecorder } from './voice/use-voice-recorder.ts'
import { VoiceReviewBar } from './voice/VoiceReviewBar.tsx'

const NOBODY: readonly MentionMember[] = []

/** Elsewhere a focused field opens the keyboard, over what the person may want to read first. */
const hasMouse = () => matchMedia('(pointer: fine)').matches

/** Where messages are written, recorded and corrected. Sending them is its owner's work. */
export const MessageComposer = memo(function MessageComposer(props: MessageComposerProps) {
  const { conversationId, conversationType, onSend, replyingTo, editingMessageId } = props
  const { voiceMaxMs, mentionMembers = NOBODY } = props
  const { allowAttachments = true, allowVoice = true, botAttachmentMode = false } = props
  const { autoFocusInput = false, hidden = false } = props
  const { t } = useTranslation('chat')
  const input = useRef<HTMLTextAreaElement>(null)

  const { text: draft, timer, voice, editing } = useUnsent(conversationId)
  const [openSheet, setOpenSheet] = useState<ComposerSheet | null>(null)
  const edit = useMessageEdit(props)
  const { attachments, add, remove } = useAttachmentTray(conversationId, botAttachmentMode)
  useDroppedFiles(props, add)
  const { openFilePicker, fieldProps } = useFilePicker(add)
  const { recorder, isExplaining, startedAt } = useVoiceRecorder(conversationId)
  const emitter = useChatActivityEmitter(conversationId, conversationType !== 'room')

  const { isEditing, isSaving } = edit
  const text = isEditing ? edit.text : draft
  const isRecording = startedAt !== null
  const hasContent = text.trim() !== '' || attachments.length > 0
  const hasTimer = timer.key !== 'never'

  const isHolding = isEditing || isRecording
  useEffect(() => (isHolding ? holdPage() : undefined), [isHolding])

  useEffect(() => {
    if (hidden) recorder.finish()
  }, [hidden, recorder])

  useEffect(() => {
    if (!isRecording) return undefined
    emitter.setOngoing('voice', true)
    return () => emitter.setOngoing('voice', false)
  }, [isRecording, emitter])

  const replyTo = replyingTo?.messageId
  // One that was chosen before the chat was left is no reason to open the keyboard.
  const [former] = useState(() => unsentIn(conversationId))
  const hasSubject = editingMessageId
    ? !editing || editing !== former.editing
    : Boolean(replyingTo && replyingTo !== former.replyingTo)
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever one writes about is new.
  useEffect(() => {
    if (!autoFocusInput || hidden || !(hasSubject || hasMouse())) return undefined
    const frame = requestAnimationFrame(() => input.current?.focus())
    return () => cancelAnimationFrame(frame)
  }, [autoFocusInput, hidden, editingMessageId, replyTo])

  /** After a button that is gone now. */
  function goOnTyping(): void {
    if (hasMouse()) input.current?.focus()
  }

  function changeText(next: string): void {
    emitter.notifyTyping(next.trim() !== '')
    if (isEditing) edit.change(next)
    else changeUnsent(conversationId, { text: next })
  }

  function send(): void {
    if (isEditing) {
      void edit.save()
      return
    }
    if (!hasContent) return
    emitter.stopTyping()
    const files = attachments.map(({ file, kind, previewUrl }) => ({ file, kind, previewUrl }))
    onSend(draft.trim(), replyTo, undefined, timer.ms, files.length > 0 ? files : undefined)
    // Not before: whatever is not taken over stays here. Who took the files releases their previews.
    forgetSent(conversationId)
    goOnTyping()
  }

  function letGoOfVoice(): void {
    changeUnsent(conversationId, { voice: null })
    goOnTyping()
  }

  function sendVoice(): void {
    if (!voice) return
    const { file, durationMs } = voice
    const extraMeta = { fileType: 'audio', durationMs, durationSec: durationMs / 1000 }
    onSend('', replyTo, undefined, undefined, [{ file, kind: 'voice', extraMeta }])
    letGoOfVoice()
  }

  // The sheets are not drawn again for every letter: what they are given keeps its identity.
  const closeSheet = useCallback(() => {
    setOpenSheet(null)
    recorder.declineExplanation()
  }, [recorder])
  const setTimer = useCallback(
    (chosen: DisappearingTimer) => changeUnsent(conversationId, { timer: chosen }),
    [conversationId],
  )
  const allowMicrophone = useCallback(
    () => void recorder.acceptExplanation(voiceMaxMs),
    [recorder, voiceMaxMs],
  )

  function placeholder(): string {
    if (props.reconnecting) return t('composer.placeholderReconnecting')
    if (isEditing) return t('composer.placeholderEdit')
    return t(replyingTo ? 'composer.placeholderReply' : 'composer.placeholder')
  }

  return (
    <div
      hidden={hidden}
      inert={hidden}
      // Above the keyboard of a phone on its side, only the files that wait give way.
      className={`relative z-bar max-h-[calc(var(--qu-viewport-h)-3.75rem)] flex-col px-3 pb-[max(calc(var(--qu-safe-bottom)+0.25rem),0.5rem)] pt-1 medium:px-5 medium:pb-4 ${hidden ? '' : 'flex'}`}
    >
      <ComposerBanners {...props} />
      {attachments.length > 0 && <AttachmentTray attachments={attachments} onRemove={remove} />}
      {voice && !isRecording && (
        <VoiceReviewBar note={voice} onDiscard={letGoOfVoice} onSend={sendVoice} />
      )}
      {hasTimer && !isEditing && !isRecording && (
        <p className="mb-1.5 flex items-center gap-1.5 px-1 text-caption text-text-muted">
          <Timer aria-hidden="true" size={16} />
          {t('composer.disappearsIn', { label: t(`composer.expires.${timer.key}`) })}
        </p>
      )}

      <div className="relative">
        <div
          inert={isRecording}
          className={`flex items-end gap-2 ${isRecording ? 'invisible' : ''}`}
        >
          {!isEditing && allowAttachments && (
            <IconButton
              aria-label={t('composer.addAttachment')}
              aria-haspopup="dialog"
              onClick={() => setOpenSheet(botAttachmentMode ? 'assistantSources' : 'sources')}
              className="-me-1 -ms-2 rounded-pill"
            >
              <Plus aria-hidden="true" size={22} />
            </IconButton>
          )}
          <div className={`${fieldClass} items-end ps-4`}>
            <ComposerInput
              input={input}
              text={text}
              placeholder={placeholder()}
              readOnly={isSaving}
              members={mentionMembers}
              onChange={changeText}
              onSend={send}
            />
            {!isEditing && allowAttachments && !botAttachmentMode ? (
              <TimerButton isOn={hasTimer} onOpen={() => setOpenSheet('timer')} />
            ) : (
              <span className="w-4 flex-none" />
            )}
          </div>
          <GoButton
            {...{ isEditing, isSaving, hasContent, allowVoice }}
            onSend={send}
            onRecord={() => void recorder.start(voiceMaxMs)}
          />
        </div>
        {isRecording && (
          <RecordingBar
            startedAt={startedAt}
            onFinish={recorder.finish}
            onCancel={() => {
              flushSync(recorder.cancel)
              goOnTyping()
            }}
          />
        )}
      </div>

      <input type="file" hidden {...fieldProps} />
      <LoadedSheets
        openSheet={isExplaining ? 'microphone' : openSheet}
        onClose={closeSheet}
        onChooseSource={openFilePicker}
        timer={timer}
        onChooseTimer={setTimer}
        onAllowMicrophone={allowMicrophone}
      />
    </div>
  )
})
