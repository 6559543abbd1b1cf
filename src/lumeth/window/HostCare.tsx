import { MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import type { CareWindow } from '../api/records.ts'
import type { HandoverStep } from '../rules/window-rules.ts'
import { CareCardView } from './CareCardView.tsx'
import { messages } from './unsent.ts'
import type { StepProps } from './WindowSteps.tsx'

/** What a host needs while the child is there: the way to the parent, and the care card. */
export function HostCare({ window, controls, step }: StepProps & { step: HandoverStep }) {
  const { t } = useTranslation('lumeth')
  const { conversationRef } = window
  const { timesToldParent } = controls
  const { text } = messages.useForm(window.id)
  /** How many messages were sent before the field was opened: the next one closes it. */
  const [openedAt, setOpenedAt] = useState(text ? timesToldParent : null)
  const isWriting = openedAt === timesToldParent

  return (
    <Card className="grid gap-3 [overflow-wrap:anywhere]">
      <div>
        <SectionTitle className="text-body">{t('care.careCard')}</SectionTitle>
        <MutedText>{t('care.parentReadsLive')}</MutedText>
      </div>
      <div className="flex flex-wrap gap-2 [&>*]:flex-1 [&>*]:px-3 [&>*]:text-small">
        <AppButton
          aria-expanded={isWriting}
          disabled={!conversationRef}
          onClick={() => setOpenedAt(isWriting ? null : timesToldParent)}
        >
          {t('care.tellParent')}
        </AppButton>
        <OpenGroupButton window={window} />
      </div>
      {isWriting && conversationRef && (
        <div className="grid gap-2">
          <Textarea
            aria-label={t('care.tellParent')}
            placeholder={t('care.tellParentPh')}
            readOnly={controls.busy}
            value={text}
            onChange={({ target }) => messages.change(window.id, { text: target.value })}
          />
          <AppButton
            variant="brand"
            busy={controls.busy}
            disabled={!text.trim()}
            onClick={() => controls.tellParent(conversationRef, text)}
          >
            {t('care.tellParentSend')}
          </AppButton>
        </div>
      )}
      <hr className="border-hairline" />
      <CareCardView
        window={window}
        step={step}
        busy={controls.busy}
        onConfirmArrival={() => controls.submitHandover('confirm')}
      />
    </Card>
  )
}

export function OpenGroupButton({
  window: { conversationRef },
  block,
}: {
  window: CareWindow
  block?: boolean
}) {
  const { t } = useTranslation('lumeth')
  const navigate = useNavigate()
  if (!conversationRef) return null
  return (
    <AppButton
      block={block}
      onClick={() => navigate(`/chat/${encodeURIComponent(conversationRef)}`)}
    >
      {block && <MessageCircle aria-hidden="true" size={20} />}
      {t('care.openGroup')}
    </AppButton>
  )
}
