import { type ReactNode, useState } from 'react'
import type { MessageAttachment } from '#core/records/message.ts'
import '#chat/texts.ts'
import { AttachmentDownloadLink } from '#chat/media/AttachmentDownloadLink.tsx'
import { AttachmentView } from '#chat/media/AttachmentView.tsx'
import { MediaViewer } from '#chat/media/viewer/MediaViewer.tsx'
import { useMediaPreviewModal } from '#ui/url-modal.ts'
import { KitBlock } from './KitBlock.tsx'
import { sampleMedia } from './sample-media.ts'

/** Attachments of messages as they lie in other people's bubbles and in one's own. */
export function MediaSection() {
  const [{ picture, voice, otherVoice }] = useState(sampleMedia)
  const { openMedia } = useMediaPreviewModal()
  const photo: MessageAttachment = {
    kind: 'image',
    meta: { url: picture, files: ['rings.png'], width: 1700, height: 1000 },
  }
  const files = [
    { name: 'report.pdf', size: 1_258_291 },
    { name: 'week.xlsx', size: 22_528 },
    { name: 'a-very-long-name-that-nobody-would-ever-want-to-read.txt', size: 300 },
  ]
  return (
    <>
      <KitBlock title="AttachmentView · AttachmentDownloadLink · MediaViewer">
        <Bubble>
          <div className="-mx-2.5 -mt-1">
            <AttachmentView attachment={photo} onPreviewClick={openMedia} />
          </div>
          <AttachmentDownloadLink attachment={photo} fileName="rings.png" />
        </Bubble>
        <MediaViewer />
      </KitBlock>
      <KitBlock title="VoiceNotePlayer">
        <Bubble>
          <AttachmentView attachment={{ kind: 'voice', meta: { url: voice, durationSec: 3 } }} />
        </Bubble>
        <Bubble isOwn>
          <AttachmentView
            isOwn
            attachment={{ kind: 'voice', meta: { url: otherVoice, durationMs: 12_000 } }}
          />
        </Bubble>
        <Bubble>
          <AttachmentView attachment={{ kind: 'voice', meta: { url: 'data:audio/ogg,' } }} />
        </Bubble>
      </KitBlock>
      <KitBlock title="FileCard · lost attachments">
        {files.map(({ name, size }, index) => (
          <Bubble key={name} isOwn={index === 1}>
            <AttachmentView
              isOwn={index === 1}
              attachment={{ kind: 'file', meta: { url: 'data:text/plain,', files: [name], size } }}
            />
          </Bubble>
        ))}
        <Bubble>
          <AttachmentView attachment={{ kind: 'image', meta: { url: '/gone.png' } }} />
        </Bubble>
      </KitBlock>
    </>
  )
}

function Bubble({ isOwn = false, children }: { isOwn?: boolean; children: ReactNode }) {
  return (
    <div
      className={`w-fit max-w-full rounded-bubble border px-3.5 py-2 ${
        isOwn ? 'border-transparent bg-own text-on-dark' : 'border-hairline bg-card'
      }`}
    >
      {children}
    </div>
  )
}
