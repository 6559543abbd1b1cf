import { useMutation } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import type { Persona } from '#core/persona/model.ts'
import en from '#i18n/settings/deletion-banner.en.ts'
import fa from '#i18n/settings/deletion-banner.fa.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { formatLongDate } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { deletionWrites } from './account-deletion.ts'
import { usePendingDeletion } from './use-pending-deletion.ts'

addTexts('settings', { en, fa })

interface BannerProps {
  persona: Persona
  /** For its margins: without a pending deletion it takes no room. */
  className?: string
}

export function PendingDeletionBanner(props: BannerProps) {
  const pending = usePendingDeletion(props.persona)
  return pending ? <DeletionGraceBanner {...props} scheduledFor={pending.scheduledFor} /> : null
}

function useCancelDeletion(persona: Persona) {
  const { t } = useTranslation('settings')
  return useMutation({
    mutationFn: () => deletionWrites.cancel(persona),
    // Without a network it must fail and say so: a write that waits is lost with the page.
    networkMode: 'always',
    onSuccess(outcome) {
      if (outcome === 'done') toast.success(t('deletion.cancelToast'))
      else if (outcome !== 'abandoned') toast.error(t(`deletion.err.${outcome}`))
    },
  })
}

function DeletionGraceBanner({
  persona,
  scheduledFor,
  className,
}: BannerProps & { scheduledFor: string }) {
  const { t, i18n } = useTranslation('settings')
  const { mutate: cancel, isPending } = useCancelDeletion(persona)
  return (
    <Notice tone="warning" role="status" className={className}>
      <div className="flex flex-col items-start justify-between gap-2 small:flex-row">
        <p>{t('deletion.bannerBody', { date: formatLongDate(scheduledFor, i18n.language) })}</p>
        <AppButton
          size="sm"
          className="flex-none bg-card small:-my-1.5"
          busy={isPending}
          onClick={() => cancel()}
        >
          {t('deletion.cancel')}
        </AppButton>
      </div>
    </Notice>
  )
}
