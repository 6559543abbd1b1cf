import { useCallback, useMemo, useState } from 'react'
import '#chat/texts.ts'
import { MessageComposer } from '#chat/composer/MessageComposer.tsx'
import type { SendMessage } from '#chat/composer/message-composer-props.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

const SWITCHES = ['replyingTo', 'editingMessageId', 'hidden', 'reconnecting'] as const
type Switch = (typeof SWITCHES)[number]

/** Nothing is sent from here; what would be is shown. */
export function ComposerSection() {
  const text = useKitTexts()
  const [on, setOn] = useState<readonly Switch[]>([])
  const [dropped, setDropped] = useState<readonly File[]>([])
  const [sent, setSent] = useState('')
  const members = useMemo(
    () => [text.sara, text.maryam].map((name) => ({ userId: name, name })),
    [text],
  )
  const isOn = (name: Switch) => on.includes(name)
  const toggle = (name: Switch) =>
    setOn((names) =>
      names.includes(name) ? names.filter((each) => each !== name) : [...names, name],
    )

  const send = useCallback<SendMessage>((written, replyTo, _attachments, expiresInMs, files) => {
    const shown = files?.map(({ file, kind, extraMeta }) => ({
      ...{ name: file.name, size: file.size, kind },
      durationMs: extraMeta?.durationMs,
    }))
    setSent(JSON.stringify({ text: written, replyTo, expiresInMs, files: shown }))
  }, [])

  return (
    <>
      <KitBlock title="MessageComposer">
        <div lang="en" dir="ltr" className="flex flex-wrap gap-2">
          {SWITCHES.map((name) => (
            <Chip key={name} pressed={isOn(name)} onClick={() => toggle(name)}>
              {name}
            </Chip>
          ))}
        </div>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: files are dropped here. */}
        <div
          data-testid="composer"
          onDragOver={(event) => event.preventDefault()}
          onDrop={(event) => {
            event.preventDefault()
            setDropped([...event.dataTransfer.files])
          }}
          className="flex min-h-80 flex-col justify-end rounded-sheet border border-hairline bg-page"
        >
          <MessageComposer
            conversationId="sample"
            conversationType="group"
            onSend={send}
            replyingTo={
              isOn('replyingTo')
                ? { messageId: 'm1', senderName: text.sara, text: text.tenMinutes }
                : null
            }
            onCancelReply={() => toggle('replyingTo')}
            editingMessageId={isOn('editingMessageId') ? 'm2' : null}
            editingText={isOn('editingMessageId') ? text.start : ''}
            onSaveEdit={() => new Promise((resolve) => setTimeout(resolve, 300))}
            onCancelEdit={() => toggle('editingMessageId')}
            mentionMembers={members}
            droppedFiles={dropped}
            onDroppedFilesTaken={() => setDropped([])}
            reconnecting={isOn('reconnecting')}
            hidden={isOn('hidden')}
          />
        </div>
        <output data-testid="sent" dir="ltr" className="text-micro [overflow-wrap:anywhere]">
          {sent}
        </output>
      </KitBlock>
      <KitBlock title="MessageComposer: the assistant">
        <MessageComposer
          conversationId="assistant"
          onSend={send}
          botAttachmentMode
          allowVoice={false}
        />
      </KitBlock>
    </>
  )
}
