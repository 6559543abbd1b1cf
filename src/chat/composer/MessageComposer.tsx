import { Plus, Timer } from 'lucide-react'
import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { MessageActions } from '#realtime/messages/page-messages.ts'
import type { OutgoingMessage } from '#realtime/outbox/outbox.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useFilePicker } from '#ui/use-file-picker.ts'
import type { MentionMember } from '../message/text/mentions.ts'
import { AttachmentTray } from './attachments/AttachmentTray.tsx'
import { addAttachments } from './attachments/attachment-tray.ts'
import type { ComposerSheet } from './ComposerSheets.tsx'
import { fieldClass } from './composer-classes.ts'
import { GoButton } from './GoButton.tsx'
import { LoadedSheets } from './LoadedSheets.tsx'
import type { DisappearingTimer } from './timer/disappearing-timers.ts'
import { TimerButton } from './timer/TimerButton.tsx'
import { ComposerBanners } from './typing/ComposerBanners.tsx'
import { ComposerInput } from './typing/ComposerInput.tsx'
import { useChatActivityEmitter } from './typing/chat-activity-emitter.ts'
import { changeUnsent, forgetSavedEdit, forgetSent, useUnsent } from './unsent-messages.ts'
import { RecordingBar } from './voice/RecordingBar.tsx'
import { useVoiceRecorder } from './voice/use-voice-recorder.ts'
import { VoiceReviewBar } from './voice/VoiceReviewBar.tsx'

export type WrittenMessage = Omit<OutgoingMessage, 'conversationId' | 'attachments'>

interface MessageComposerProps {
  conversationId: string
  /** In a "room" the others are not told that somebody types. */
  conversationType?: Conversation['type']
  /** Takes the message over: from then on it is no longer the composer's to keep. */
  onSend: (message: WrittenMessage) => void
  /** Whom "@" offers. */
  mentionMembers?: readonly MentionMember[]
  autoFocusInput?: boolean
  reconnecting?: boolean
  allowAttachments?: boolean
  allowVoice?: boolean
  /** For the assistant, which takes one photo or PDF a message. */
  botAttachmentMode?: boolean
  /** The longest voice note; without it there is no limit. */
  voiceMaxMs?: number
  /** Out of sight and out of reach, with everything in it kept. */
  hidden?: boolean
}

const NOBODY: readonly MentionMember[] = []

/** Without a mouse a focused field opens the keyboard, over what the person may want to read first. */
const hasMouse = () => matchMedia('(pointer: fine)').matches

/** Where messages are written, recorded and corrected. Sending them is its owner's work. */
export const MessageComposer = memo(function MessageComposer(props: MessageComposerProps) {
  const { conversationId, conversationType, onSend } = props
  const { voiceMaxMs, mentionMembers = NOBODY } = props
  const { allowAttachments = true, allowVoice = true, botAttachmentMode = false } = props
  const { autoFocusInput = false, hidden = false } = props
  const { t } = useTranslation('chat')
  const input = useRef<HTMLTextAreaElement>(null)

  const unsent = useUnsent(conversationId)
  const { text: draft, timer, attachments, voice, replyingTo, editing } = unsent
  const [openSheet, setOpenSheet] = useState<ComposerSheet | null>(null)
  const [savingId, setSavingId] = useState<string | null>(null)
  const { openFilePicker, fieldProps } = useFilePicker((files) =>
    addAttachments(conversationId, files, botAttachmentMode),
  )
  const { recorder, isExplaining, startedAt } = useVoiceRecorder(conversationId)
  const emitter = useChatActivityEmitter(conversationId, conversationType !== 'room')

  const isEditing = editing !== null
  const isSaving = isEditing && editing.messageId === savingId
  const text = isEditing ? editing.text : draft
  const isRecording = startedAt !== null
  const hasContent = text.trim() !== '' || attachments.length > 0
  const hasTimer = timer.key !== 'never'

  useEffect(() => (isRecording ? holdPage() : undefined), [isRecording])

  useEffect(() => {
    if (hidden) recorder.finish()
  }, [hidden, recorder])

  useEffect(() => {
    if (!isRecording) return undefined
    emitter.setOngoing('voice', true)
    return () => emitter.setOngoing('voice', false)
  }, [isRecording, emitter])

  const replyTo = replyingTo?.messageId
  // A subject that was chosen before the chat was left is no reason to open the keyboard.
  const [former] = useState(unsent)
  const hasNewSubject = isEditing
    ? editing !== former.editing
    : replyingTo !== null && replyingTo !== former.replyingTo
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever one writes about is new.
  useEffect(() => {
    if (!autoFocusInput || hidden || !(hasNewSubject || hasMouse())) return undefined
    const frame = requestAnimationFrame(() => input.current?.focus())
    return () => cancelAnimationFrame(frame)
  }, [autoFocusInput, hidden, editing?.messageId, replyTo])

  /** Gives the field the focus back after a press on a button that is gone now. */
  function goOnTyping(): void {
    if (hasMouse()) input.current?.focus()
  }

  function changeText(next: string): void {
    emitter.notifyTyping(next.trim() !== '')
    changeUnsent(
      conversationId,
      editing ? { editing: { ...editing, text: next, isTouched: true } } : { text: next },
    )
  }

  /** A refused correction stays open, with its text; why it was refused has been said by then. */
  async function saveEdit(messageId: string): Promise<void> {
    if (!text.trim() || isSaving) return
    setSavingId(messageId)
    const edit = { conversationId, messageId, newText: text }
    const isSaved = await MessageActions.editMessage(edit).then(
      () => true,
      () => false,
    )
    if (isSaved) forgetSavedEdit(conversationId, messageId, text)
    setSavingId((id) => (id === messageId ? null : id))
  }

  function send(): void {
    if (isEditing) {
      void saveEdit(editing.messageId)
      return
    }
    if (!hasContent) return
    emitter.stopTyping()
    const files = attachments.map(({ file, kind, previewUrl }) => ({ file, kind, previewUrl }))
    onSend({ text: draft.trim(), replyTo, expiresInMs: timer.ms, files })
    // Not before: whatever is not taken over stays here. Who took the files releases their previews.
    forgetSent(conversationId)
    goOnTyping()
  }

  function discardVoice(): void {
    changeUnsent(conversationId, { voice: null })
    goOnTyping()
  }

  function sendVoice(): void {
    if (!voice) return
    const { file, durationMs } = voice
    const extraMeta = { fileType: 'audio', durationMs, durationSec: durationMs / 1000 }
    onSend({ replyTo, files: [{ file, kind: 'voice', extraMeta }] })
    changeUnsent(conversationId, { voice: null, replyingTo: null })
    goOnTyping()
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
      <ComposerBanners conversationId={conversationId} />
      {attachments.length > 0 && <AttachmentTray {...{ conversationId, attachments }} />}
      {voice && !isRecording && (
        <VoiceReviewBar note={voice} onDiscard={discardVoice} onSend={sendVoice} />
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
