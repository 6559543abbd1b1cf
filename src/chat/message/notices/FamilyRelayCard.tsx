/*
 * Draws a relayed message as a card: who it is from, that it came through the assistant, its text,
 * and a button to copy it. A toast tells how the copying went.
 */
import { Copy } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { copyText } from '#core/page/copy-text.ts'
import type { FamilyRelay } from '#lib/family-messages.ts'
import { DotSeparator } from '#ui/text/DotJoined.tsx'
import { toast } from '#ui/toast.ts'
import { MessageText } from '../text/MessageText.tsx'

/** A message that the assistant has carried. */
export function FamilyRelayCard({ relay }: { relay: FamilyRelay }) {
  const { t } = useTranslation('chat')
  // The label of the copy button lies in the default namespace, the other texts in `chat`, hence
  // two translators.
  const { t: common } = useTranslation()
  // Only `relay.text` reaches the clipboard, not the name above it. The result is awaited before a
  // toast is chosen, and the click handler drops the promise with `void` because nothing waits for
  // it.
  const copy = async () => {
    if (await copyText(relay.text)) toast.success(t('actions.copied'))
    else toast.error(t('actions.copyFailed'))
  }
  return (
    <div className="flex">
      <div className="max-w-[92%] rounded-card border border-hairline bg-card py-3 pe-1 ps-4">
        <div className="flex items-start gap-2">
          <div className="min-w-0 flex-1">
            <p className="mb-1 text-caption font-semibold text-text-muted [overflow-wrap:anywhere]">
              {t('message.familyRelay', { name: relay.fromName || t('message.familyMember') })}
              <DotSeparator />
              {t('message.familyRelayVia')}
            </p>
            <MessageText text={relay.text} className="[&_a]:text-teal" />
          </div>
          <button
            type="button"
            aria-label={common('actions.copy')}
            onClick={() => void copy()}
            className="-my-2 grid size-tap flex-none place-items-center rounded-pill text-text-muted hover:text-text"
          >
            <Copy aria-hidden="true" size={18} />
          </button>
        </div>
      </div>
    </div>
  )
}
