/*
 * Draws a centred card with a fixed heading above the message. An empty `senderName` drops the
 * separator along with the name, so no lone dot is left. Only the heading is set in capitals; the
 * name keeps its own letters.
 */
import { useTranslation } from 'react-i18next'
import { DotSeparator } from '#ui/text/DotJoined.tsx'
import { MessageText } from '../text/MessageText.tsx'

/** A word to the parent from who looks after the child. */
export function CareNotice({ text, senderName }: { text: string; senderName: string }) {
  const { t } = useTranslation('chat')
  return (
    <div className="flex justify-center">
      <div className="max-w-[92%] rounded-card border border-sage-border bg-sage-tint px-4 py-3 text-sage-text">
        <p className="mb-1 text-micro font-bold">
          <span className="uppercase">{t('message.careNotify')}</span>
          {senderName && (
            <>
              <DotSeparator />
              <bdi>{senderName}</bdi>
            </>
          )}
        </p>
        <MessageText text={text} className="text-text" />
      </div>
    </div>
  )
}
