import { Ellipsis, House, ListChecks, Unlink } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { isProfileInaccessible } from '#skills/api/errors.ts'
import { skillsApi } from '#skills/api/skills-api.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { toast } from '#ui/toast.ts'
import { markClientsStale } from '../clients/stale.ts'
import { useCareCall } from '../shared/use-care-call.ts'
import { prepareStopping } from './stop-working.ts'

interface OwnPages {
  onOpenLife: () => void
  onOpenTasks: () => void
}

/** Offered twice: above the map, and in the menu for whoever has scrolled on. */
export function useOwnPages({ onOpenLife, onOpenTasks }: OwnPages) {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner' })
  return [
    {
      key: 'life',
      icon: <House />,
      title: t('life.open'),
      caption: t('life.openHint'),
      onSelect: onOpenLife,
    },
    {
      key: 'tasks',
      icon: <ListChecks />,
      title: t('given.title'),
      caption: t('given.hint'),
      onSelect: onOpenTasks,
    },
  ]
}

interface ClientMoreMenuProps extends OwnPages {
  profileId: string
  name: string
  childRef: string | null
  onEnded: () => void
}

export function ClientMoreMenu({
  profileId,
  name,
  childRef,
  onEnded,
  ...pages
}: ClientMoreMenuProps) {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner' })
  const ownPages = useOwnPages(pages)
  const [isOpen, setOpen] = useState(false)
  const [isAsking, setAsking] = useState(false)
  const [stop] = useState(() =>
    prepareStopping(childRef, () =>
      skillsApi.overview(profileId).then(() => false, isProfileInaccessible),
    ),
  )
  const call = useCareCall()
  const named = { name: isolated(name) }

  const end = () =>
    call.run(
      () => stop().finally(markClientsStale),
      () => {
        setAsking(false)
        toast.success(t('end.done', named))
        onEnded()
      },
    )

  return (
    <>
      <IconButton
        aria-label={t('client.more')}
        aria-haspopup="dialog"
        className="me-2 rounded-pill border border-hairline bg-card"
        onClick={() => setOpen(true)}
      >
        <Ellipsis aria-hidden="true" size={22} />
      </IconButton>
      <ActionSheet
        open={isOpen}
        onOpenChange={setOpen}
        title={t('client.more')}
        options={[
          ...ownPages,
          {
            key: 'end',
            icon: <Unlink />,
            title: t('end.row'),
            tone: 'danger',
            onSelect() {
              call.clearError()
              setAsking(true)
            },
          },
        ]}
      />
      <ConfirmSheet
        open={isAsking}
        onOpenChange={setAsking}
        title={t('end.title', named)}
        points={[t('end.pointSee', named), t('end.pointTasks'), t('end.pointAgain')]}
        confirmLabel={t('end.confirm')}
        cancelLabel={t('end.cancel')}
        busy={call.isBusy}
        error={call.error && t('end.failed')}
        onConfirm={() => void end()}
      />
    </>
  )
}
