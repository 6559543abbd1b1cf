import { ShieldCheck } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { isGroupCall } from '#core/records/call.ts'
import en from '#i18n/calls/explain.en.ts'
import fa from '#i18n/calls/explain.fa.ts'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { useMediaExplainerStore } from './explainer.ts'

addTexts('calls', { en, fa })

/** Says what the browser is about to ask, whoever wants the microphone or the camera. */
export function MediaExplainerSheet() {
  const { t } = useTranslation('calls')
  const { pending, settle } = useMediaExplainerStore()
  // In a group or a room many listen, and an event may well be recorded.
  const isOneToOne = useCallStore(({ activeSession: it }) => it !== null && !isGroupCall(it.call))
  const hasCamera = pending?.kinds.includes('camera')
  return (
    <ConfirmSheet
      open={pending !== null}
      onOpenChange={() => settle(false)}
      tone="brand"
      title={t(hasCamera ? 'explain.titleCamera' : 'explain.titleMic')}
      description={t(hasCamera ? 'explain.bodyCamera' : 'explain.bodyMic')}
      confirmLabel={t('explain.continue')}
      cancelLabel={t('explain.cancel')}
      onConfirm={() => settle(true)}
    >
      {isOneToOne && (
        <Notice tone="sage" icon={<ShieldCheck size={20} />}>
          {t('explain.privacy')}
        </Notice>
      )}
    </ConfirmSheet>
  )
}
