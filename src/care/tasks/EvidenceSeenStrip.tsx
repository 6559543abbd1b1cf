import { Check } from 'lucide-react'
import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { evidenceApi } from '#skills/care-plan/plan-api.ts'
import type { EvidencePiece } from '#skills/care-plan/records.ts'
import { EvidenceThumb, EvidenceViewer } from '#skills/screens.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { useWrite } from '#ui/use-write.ts'

interface EvidenceSeenStripProps {
  childRef: string
  itemId: string
  evidence: readonly EvidencePiece[]
  onFailure(failure: unknown): void
}

/** What a family has attached to a task. They are told what their practitioner has seen. */
export function EvidenceSeenStrip(props: EvidenceSeenStripProps) {
  const { childRef, itemId, evidence, onFailure } = props
  const { t } = useTranslation('skills')
  const [markedHere, setMarkedHere] = useState<readonly string[]>([])
  const [opened, setOpened] = useState<number | null>(null)
  const pressed = useRef<HTMLElement | null>(null)
  const marking = useWrite<unknown, Record<string, true>>(`seen of ${itemId}`, {
    failed: t('evidence.seen.failed'),
    onSaved({ carries }) {
      // The button is about to go, and the keyboard would lose its place.
      const tile = pressed.current?.parentElement?.querySelector('button')
      if (document.activeElement === pressed.current) tile?.focus({ preventScroll: true })
      setMarkedHere((before) => [...before, ...Object.keys(carries)])
    },
  })
  if (evidence.length === 0) return null

  function mark(objectId: string, button: HTMLElement): void {
    pressed.current = button
    void marking.write({
      carries: { [objectId]: true },
      second: 'nothing',
      isRecord: true,
      send: () =>
        evidenceApi.markSeen(childRef, itemId, objectId).catch((failure: unknown) => {
          onFailure(failure)
          throw failure
        }),
      async find({ words }) {
        const pieces = await evidenceApi.list(childRef, itemId)
        const seen = pieces.filter((one) => one.seenAt !== null).map((one) => one.objectId)
        return Object.keys(words).every((id) => seen.includes(id))
      },
    })
  }
  return (
    <div className="mt-2 flex flex-col gap-2">
      <p className="text-caption font-semibold text-text-secondary">
        {t('evidence.seen.fromFamily')}
      </p>
      <ul className="flex flex-wrap gap-3">
        {evidence.map((piece, index) => {
          const { objectId, seenAt } = piece
          const isSeen = seenAt !== null || markedHere.includes(objectId)
          return (
            <li key={objectId} className="flex flex-col items-center gap-2">
              <EvidenceThumb
                piece={piece}
                onOpen={() => setOpened(index)}
                badge={isSeen && <SeenMark />}
              />
              {isSeen ? (
                <Badge tone="sage" className="my-1.5">
                  {t('evidence.seen.marked')}
                </Badge>
              ) : (
                <AppButton
                  size="sm"
                  block
                  busy={marking.isBusy && objectId in (marking.carries ?? {})}
                  disabled={marking.isStill}
                  onClick={(event) => mark(objectId, event.currentTarget)}
                >
                  {t('evidence.seen.mark')}
                </AppButton>
              )}
            </li>
          )
        })}
      </ul>
      <ProblemNotice isUnsure={marking.isUnsure}>{marking.problem}</ProblemNotice>
      {opened !== null && (
        <EvidenceViewer pieces={evidence} index={opened} onClose={() => setOpened(null)} />
      )}
    </div>
  )
}

function SeenMark() {
  return (
    <span className="grid size-5 place-items-center rounded-pill bg-success text-on-dark">
      <Check aria-hidden="true" size={14} className="stroke-[2.6]" />
    </span>
  )
}
