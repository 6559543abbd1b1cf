/*
 * Mounts two live composers and steers the first from outside, so that its states can be seen
 * without a server. Two chips set props through local state. The reply and edit chips and the drop
 * area instead call functions with the conversation id "sample", so that id has to match the
 * conversationId of the first composer. Both composers hand a written message to the same send
 * callback, which turns it into JSON for the one output element, so the latest message replaces
 * the one before it, whichever composer it came from.
 */
import { useCallback, useMemo, useState } from 'react'
import '#chat/texts.ts'
import { addAttachments } from '#chat/composer/attachments/attachment-tray.ts'
import { MessageComposer, type WrittenMessage } from '#chat/composer/MessageComposer.tsx'
import { changeUnsent, startEdit } from '#chat/composer/unsent-messages.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

const SWITCHES = ['hidden', 'reconnecting'] as const
type Switch = (typeof SWITCHES)[number]

/** The chat's composer. It sends nothing here, but shows what it would send. */
export function ComposerSection() {
  const text = useKitTexts()
  // Holds the names of the pressed switches; a name that is missing is off, so at first both are
  // off.
  const [on, setOn] = useState<readonly Switch[]>([])
  const [sent, setSent] = useState('')
  // Keeps the same array between renders until the texts change. The name doubles as the userId,
  // so the two names have to differ.
  const members = useMemo(
    () => [text.sara, text.maryam].map((name) => ({ userId: name, name })),
    [text],
  )
  const answered = { messageId: 'm1', senderName: text.sara, text: text.tenMinutes }
  const isOn = (name: Switch) => on.includes(name)
  // Works from the latest list and returns a new one: with ['hidden'], toggling 'reconnecting'
  // gives ['hidden', 'reconnecting'], and toggling 'hidden' then leaves ['reconnecting'].
  const toggle = (name: Switch) =>
    setOn((names) =>
      names.includes(name) ? names.filter((each) => each !== name) : [...names, name],
    )

  const send = useCallback(({ text: written = '', files = [], ...rest }: WrittenMessage) => {
    // A File turns into {} in JSON, so its name and size are copied out by hand. A durationMs that
    // is undefined drops out of the JSON.
    const shown = files.map(({ file, kind, extraMeta }) => ({
      ...{ name: file.name, size: file.size, kind },
      durationMs: extraMeta?.durationMs,
    }))
    // Spreading false adds nothing, so a message with no files has no files key: "hi" alone is
    // shown as {"text":"hi"}, plus whatever else the message carries.
    const isWithFiles = shown.length > 0
    setSent(JSON.stringify({ text: written, ...rest, ...(isWithFiles && { files: shown }) }))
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
          <Chip onClick={() => changeUnsent('sample', { replyingTo: answered })}>reply</Chip>
          <Chip onClick={() => startEdit('sample', 'm2', text.start)}>edit</Chip>
        </div>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: files are dropped here. */}
        <div
          data-testid="composer"
          onDragOver={(event) => event.preventDefault()}
          onDrop={(event) => {
            // Without this the browser would open the dropped file in place of the page. The
            // dragover handler cancels its event too, since otherwise no drop would be allowed
            // here.
            event.preventDefault()
            addAttachments('sample', [...event.dataTransfer.files], false)
          }}
          className="flex min-h-80 flex-col justify-end rounded-sheet border border-hairline bg-page"
        >
          <MessageComposer
            conversationId="sample"
            conversationType="group"
            onSend={send}
            mentionMembers={members}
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
