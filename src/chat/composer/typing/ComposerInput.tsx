import { type KeyboardEvent, type RefObject, useId } from 'react'
import { flushSync } from 'react-dom'
import { goOnWriting } from '#ui/controls/go-on-writing.ts'
import type { MentionMember } from '../../message/text/mentions.ts'
import { textDirectionOf } from '../../message/text/text-direction.ts'
import { MentionPicker, mentionOptionId } from './MentionPicker.tsx'
import { useMentionPicker } from './use-mention-picker.ts'

/** A key that belongs to an input method. Safari ends the composition before it tells of the key. */
const isComposing = ({ nativeEvent }: KeyboardEvent) =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229

/** On a phone, Enter is the only way to a new line. */
const entersLines = () => !matchMedia('(min-width: 768px)').matches

/** More characters than the field can show at its tallest, even on a wide screen. */
const MOST_MEASURED = 2000

/**
 * A copy of the text makes the room for the field, so that nothing is measured while one types.
 * On a low screen, 11 rem are left to what stands around the field: the head of the chat, and what is answered.
 */
const growing =
  'grid min-w-0 flex-1 grid-cols-1 py-[0.5625rem] text-body leading-[1.625rem] after:invisible after:max-h-[min(11.25rem,calc(var(--qu-viewport-h)-11rem))] after:overflow-hidden after:whitespace-pre-wrap after:break-words after:content-[attr(data-text)] after:[grid-area:1/1]'

interface ComposerInputProps {
  input: RefObject<HTMLTextAreaElement | null>
  text: string
  placeholder: string
  readOnly: boolean
  members: readonly MentionMember[]
  onChange: (text: string) => void
  onSend: () => void
}

export function ComposerInput({
  input,
  text,
  placeholder,
  readOnly,
  members,
  onChange,
  onSend,
}: ComposerInputProps) {
  const listId = useId()
  const mentions = useMentionPicker({
    members,
    text,
    onInsert(next, caret) {
      // At once: with the next key the caret would already be elsewhere.
      flushSync(() => onChange(next))
      input.current?.focus()
      input.current?.setSelectionRange(caret, caret)
    },
  })
  const isPicking = mentions.candidates.length > 0

  function pressKey(event: KeyboardEvent<HTMLTextAreaElement>): void {
    if (isComposing(event)) return
    const isSending = event.key === 'Enter' && !event.shiftKey && !entersLines()
    if (mentions.takeKey(event.key)) {
      event.preventDefault()
      event.stopPropagation()
    } else if (isSending) {
      event.preventDefault()
      onSend()
    }
  }

  return (
    <>
      {isPicking && (
        <MentionPicker
          id={listId}
          candidates={mentions.candidates}
          highlighted={mentions.highlighted}
          onChoose={mentions.choose}
        />
      )}
      <div data-text={`${text.slice(0, MOST_MEASURED)} `} className={growing}>
        <textarea
          ref={input}
          rows={1}
          value={text}
          placeholder={placeholder}
          aria-label={placeholder}
          aria-autocomplete={members.length > 0 ? 'list' : undefined}
          aria-controls={isPicking ? listId : undefined}
          aria-activedescendant={
            isPicking ? mentionOptionId(listId, mentions.highlighted) : undefined
          }
          readOnly={readOnly}
          dir={textDirectionOf(text)}
          onChange={({ target }) => {
            onChange(target.value)
            mentions.look(target.value, target.selectionStart)
          }}
          onSelect={({ currentTarget }) =>
            mentions.look(currentTarget.value, currentTarget.selectionStart)
          }
          onKeyDown={pressKey}
          onFocus={goOnWriting}
          onBlur={mentions.close}
          className="resize-none overflow-y-auto overscroll-contain bg-transparent text-start outline-none [grid-area:1/1] placeholder:text-text-faint placeholder:opacity-100 focus-visible:outline-none"
        />
      </div>
    </>
  )
}
