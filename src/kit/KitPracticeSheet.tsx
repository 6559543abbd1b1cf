/*
 * Shows a detail sheet whose content is longer than the screen, with its buttons in the footer
 * prop rather than among the content. Saving makes the sheet busy, and the toast that follows
 * offers the way back. The parent decides when the sheet exists and what comes after it.
 */
import { useState } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { BodyText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useOverlayTexts } from './overlay-texts.ts'

/**
 * Eight copies of one text make the content long enough to scroll; the numbers serve just as keys.
 */
const PARAGRAPHS = [1, 2, 3, 4, 5, 6, 7, 8]

interface KitPracticeSheetProps {
  /**
   * Called by the second button, which is disabled while the sheet is busy.
   */
  onNext: () => void
  onClose: () => void
}

/** A sheet with more than fits, a field, and buttons that stay in sight. */
export function KitPracticeSheet({ onNext, onClose }: KitPracticeSheetProps) {
  const text = useOverlayTexts()
  const [isBusy, setBusy] = useState(false)
  // Nothing ends the busy state by itself: it lasts until undo is pressed in the toast or the
  // sheet is unmounted.
  const save = () => {
    setBusy(true)
    toast.success(text.saved, { action: { label: text.undo, onClick: () => setBusy(false) } })
  }
  return (
    <DetailSheet
      kicker={text.kicker}
      title={text.practice}
      status={text.status}
      busy={isBusy}
      onClose={onClose}
      testId="practice"
      footer={
        <div className="flex gap-2">
          <AppButton variant="brand" size="lg" block busy={isBusy} onClick={save}>
            {text.save}
          </AppButton>
          <AppButton size="lg" block disabled={isBusy} onClick={onNext}>
            {text.next}
          </AppButton>
        </div>
      }
    >
      <FieldLabel htmlFor="kit-note">{text.note}</FieldLabel>
      <Textarea id="kit-note" />
      {PARAGRAPHS.map((paragraph) => (
        <BodyText key={paragraph} className="pt-4">
          {text.step}
        </BodyText>
      ))}
    </DetailSheet>
  )
}
