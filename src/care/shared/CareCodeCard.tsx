import { Copy, Share2 } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { copyText } from '#core/page/copy-text.ts'
import { untilFetched } from '#core/page/next-chance.ts'
import { shareOrCopy } from '#core/page/share.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { formatLongDate, formatTime } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { formatCareCode } from '../code.ts'
import type { QrDrawing } from './qr-drawing.ts'

interface SharedCode {
  code: string
  link: string
  shareText: string
}

export function useCareCodeActions({ code, link, shareText }: SharedCode) {
  const { t } = useTranslation('care')
  return {
    async share() {
      const outcome = await shareOrCopy({
        title: t('code.shareTitle'),
        dialogTitle: t('code.shareDialog'),
        text: shareText,
        url: link,
      })
      if (outcome === 'copied') toast.success(t('code.linkCopied'))
      if (outcome === 'failed') toast.error(t('code.copyFailed'))
    },
    async copyCode() {
      if (await copyText(code)) toast.success(t('code.copied'))
      else toast.error(t('code.copyFailed'))
    },
  }
}

interface CareCodeCardProps extends SharedCode {
  expiresAt: string
  /** Off where the page has these buttons itself. */
  actions?: boolean
}

export function CareCodeCard({ expiresAt, actions = true, ...shared }: CareCodeCardProps) {
  const { t, i18n } = useTranslation('care')
  const { share, copyCode } = useCareCodeActions(shared)
  return (
    <Card className="flex flex-col items-center gap-3 text-center">
      <div>
        <Eyebrow as="h2">{t('code.overline')}</Eyebrow>
        <p
          dir="ltr"
          lang="en"
          translate="no"
          data-testid="care-code"
          className="select-all text-hero font-bold tracking-[0.12em] text-heading"
        >
          {formatCareCode(shared.code)}
        </p>
      </div>
      <CareCodeQr value={shared.link} label={t('code.qrLabel')} />
      <p className="text-small text-text-secondary">
        {t('code.expires', {
          date: formatLongDate(expiresAt, i18n.language),
          time: formatTime(expiresAt, i18n.language),
        })}
      </p>
      {actions && (
        <div className="flex w-full max-w-[26rem] flex-wrap gap-2 [&>*]:flex-1 [&>*]:px-2">
          <AppButton variant="brand" onClick={() => void share()}>
            <Share2 aria-hidden="true" size={20} className="flex-none" />
            {t('code.share')}
          </AppButton>
          <AppButton onClick={() => void copyCode()}>
            <Copy aria-hidden="true" size={20} className="flex-none" />
            {t('code.copy')}
          </AppButton>
        </div>
      )}
      <MutedText>{t('code.once')}</MutedText>
    </Card>
  )
}

const QR_FRAME = 'size-[205px] flex-none rounded-card'

function CareCodeQr({ value, label }: { value: string; label: string }) {
  const [draw, setDraw] = useState<(text: string) => QrDrawing>()
  useEffect(() => {
    void untilFetched(() => import('./qr-drawing.ts')).then(({ drawQr }) => setDraw(() => drawQr))
  }, [])
  const drawing = useMemo(() => draw?.(value), [draw, value])

  if (!drawing) return <div aria-hidden="true" className={`qu-skeleton ${QR_FRAME}`} />
  return (
    <svg
      role="img"
      aria-label={label}
      viewBox={`0 0 ${drawing.side} ${drawing.side}`}
      shapeRendering="crispEdges"
      // Cameras need dark on light, whatever colours the device forces on the rest.
      className={`${QR_FRAME} bg-qr-light fill-qr-dark shadow-[0_0_0_1px_var(--qu-hairline)] forced-color-adjust-none`}
    >
      <path d={drawing.path} />
    </svg>
  )
}
