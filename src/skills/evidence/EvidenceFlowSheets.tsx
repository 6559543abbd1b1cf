/*
 * Draws the two steps between the wish to add evidence and its upload: choosing a source, then
 * looking at the picked file. The state lives in the `EvidenceFlow`, which decides when each sheet
 * stands, and the buttons here call back into it. A source goes to `flow.open`, a picked file
 * comes back as `flow.pending`, and the preview ends in `confirm` or `discard`.
 */
import { Camera, Image, Trash2, Video } from 'lucide-react'
import { useState } from 'react'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { usePreviewUrl } from '#uploads/pictures/use-preview-url.ts'
import { evidenceKindOf } from '../care-plan/evidence-rules.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { type EvidenceFlow, evidenceSources } from './use-evidence-flow.ts'

/**
 * Looked up by the `key` of `evidenceSources`: a source added there needs an icon here and an
 * `evidence.source` text.
 */
const ICONS = { camera: <Camera />, video: <Video />, gallery: <Image /> }
/**
 * Less than half the height of the screen, so that a tall portrait picture leaves room for the
 * file name and the buttons.
 */
const FITTED = 'max-h-[45vh] max-w-full rounded-field'

/** The sheets that add a file. The hidden field outlasts them all: the device's picker answers to it. */
export function EvidenceFlowSheets({ flow }: { flow: EvidenceFlow }) {
  return (
    <>
      <input type="file" hidden {...flow.fieldProps} />
      {flow.choosing && <EvidenceSourceSheet flow={flow} />}
      {flow.pending && <EvidencePreviewSheet flow={flow} file={flow.pending} />}
    </>
  )
}

function EvidenceSourceSheet({ flow }: { flow: EvidenceFlow }) {
  const { t } = useGrowthText()
  // A tap on a row does not close this sheet by itself: it goes when the flow clears `choosing`.
  return (
    <DetailSheet title={t('evidence.add')} onClose={flow.closeChoose}>
      <ListGroup variant="list">
        {evidenceSources.map(({ key, source }) => (
          <ListRow
            key={key}
            icon={ICONS[key]}
            title={t(`evidence.source.${key}`)}
            chevron={false}
            onClick={() => flow.open(source)}
          />
        ))}
      </ListGroup>
    </DetailSheet>
  )
}

function EvidencePreviewSheet({ flow, file }: { flow: EvidenceFlow; file: File }) {
  const { t } = useGrowthText()
  const src = usePreviewUrl(file)
  const [unreadable, setUnreadable] = useState<string>()
  // Remembers the address that failed and not a mere flag, so another address gets its own try.
  // With the kind null no media is drawn, but the file name and both buttons stay, and the file
  // can still be sent.
  const kind = src === unreadable ? null : evidenceKindOf(file)
  // Closing this sheet throws the file away, just as the discard button does.
  return (
    <DetailSheet
      title={t('evidence.preview.title')}
      onClose={flow.discard}
      footer={
        <div className="grid gap-2">
          <AppButton variant="primary" size="lg" busy={false} onClick={flow.confirm}>
            {t('evidence.preview.send')}
          </AppButton>
          <AppButton variant="danger-outline" size="lg" onClick={flow.discard}>
            <Trash2 aria-hidden="true" size={20} />
            {t('evidence.preview.discard')}
          </AppButton>
        </div>
      }
    >
      <div className="grid grid-cols-1 justify-items-center gap-2">
        {src && kind === 'image' && (
          <img
            src={src}
            alt={t('evidence.kind.image')}
            onError={() => setUnreadable(src)}
            className={FITTED}
          />
        )}
        {/* biome-ignore-start lint/a11y/useMediaCaption: a family's own recording has none. */}
        {src && kind === 'video' && <video src={src} controls playsInline className={FITTED} />}
        {src && kind === 'audio' && <audio src={src} controls className="w-full" />}
        {/* biome-ignore-end lint/a11y/useMediaCaption: as above. */}
        <MutedText dir="auto" className="[overflow-wrap:anywhere]">
          {withoutDirectionOverrides(file.name)}
        </MutedText>
      </div>
    </DetailSheet>
  )
}
