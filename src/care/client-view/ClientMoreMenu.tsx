/*
 * Offers a client's own pages and the ending of the practitioner's work with that client in one
 * menu. Choosing to end only opens a confirmation; the write starts once that is confirmed. After
 * it is saved, the lists of clients are marked stale, and the caller's `onEnded` decides where to
 * go next.
 */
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
import { useWrite } from '#ui/use-write.ts'
import { markClientsStale } from '../clients/stale.ts'
import { stopping } from './stop-working.ts'

interface OwnPages {
  onOpenLife: () => void
  onOpenTasks: () => void
}

/** The client's pages beside the map. They are offered above it, and in the menu for whoever has scrolled on. */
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
  // Kept apart from `isOpen`, because the confirmation stands beside the menu and must outlast its
  // closing.
  const [isAsking, setAsking] = useState(false)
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
            onSelect: () => setAsking(true),
          },
        ]}
      />
      {isAsking && (
        <StopWorkingSheet
          profileId={profileId}
          name={name}
          childRef={childRef}
          onClose={() => setAsking(false)}
          onEnded={onEnded}
        />
      )}
    </>
  )
}

interface StopWorkingSheetProps {
  profileId: string
  name: string
  childRef: string | null
  onClose: () => void
  onEnded: () => void
}

/**
 * Mounted only while the question is asked, so the sheet inside is constantly `open`, and closing
 * it means that the parent removes it.
 */
function StopWorkingSheet(props: StopWorkingSheetProps) {
  const { profileId, name, childRef, onClose, onEnded } = props
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner' })
  const named = { name: isolated(name) }
  const ending = useWrite<true>(`care of ${profileId}`, {
    failed: t('end.failed'),
    // Marking the clients stale and the toast follow every saved ending; only leaving the page
    // depends on `isWanted`.
    onSaved({ isWanted }) {
      void markClientsStale()
      toast.success(t('end.done', named))
      if (isWanted) onEnded()
    },
  })
  // Tells from a read of the overview whether the access is gone: an answer means no, a failure
  // that says the profile is inaccessible means yes. Other failures are thrown on, since a lost
  // connection, say, proves neither, and taking it for a yes would report an ending that may not
  // have happened.
  const isChildGone = () =>
    skillsApi.overview(profileId).then(
      () => false,
      (failure: unknown) => {
        if (isProfileInaccessible(failure)) return true
        throw failure
      },
    )
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      title={t('end.title', named)}
      points={[t('end.pointSee', named), t('end.pointTasks'), t('end.pointAgain')]}
      confirmLabel={t('end.confirm')}
      cancelLabel={t('end.cancel')}
      busy={ending.isStill}
      error={ending.problem}
      isUnsure={ending.isUnsure}
      onConfirm={() => void ending.write(stopping(childRef, isChildGone))}
    />
  )
}
