import { Star } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Notice } from '#ui/status/Notice.tsx'

interface PhotoActionsProps {
  isMain: boolean
  isFirst: boolean
  isLast: boolean
  disabled: boolean
  onMakeMain: () => void
  onMove: (by: 1 | -1) => void
  onDelete: () => void
}

/** What can be done with the selected photo. */
export function PhotoActions(props: PhotoActionsProps) {
  const { isMain, isFirst, isLast, disabled, onMakeMain, onMove, onDelete } = props
  const { t } = useTranslation('journey')
  const titleId = useId()
  const ask = useRef<HTMLButtonElement>(null)
  const cancel = useRef<HTMLButtonElement>(null)
  /** Null until the question was asked: only then is there a focus to move. */
  const [isAsking, setAsking] = useState<boolean | null>(null)
  useEffect(() => {
    if (isAsking !== null) (isAsking ? cancel : ask).current?.focus()
  }, [isAsking])

  return (
    <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-3">
      {/* A line of its own: when the badge takes this button's place, no other moves under the finger. */}
      <div className="flex min-h-9 items-center">
        {isMain ? (
          <Badge tone="sage" icon={<Star />}>
            {t('profile.photos.main')}
          </Badge>
        ) : (
          <AppButton size="sm" onClick={onMakeMain}>
            {t('profile.photos.makeMain')}
          </AppButton>
        )}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <AppButton size="sm" disabled={isFirst} onClick={() => onMove(-1)}>
          {t('profile.photos.moveEarlier')}
        </AppButton>
        <AppButton size="sm" disabled={isLast} onClick={() => onMove(1)}>
          {t('profile.photos.moveLater')}
        </AppButton>
        <AppButton ref={ask} size="sm" variant="text" onClick={() => setAsking(true)}>
          {t('profile.photos.delete')}
        </AppButton>
      </div>
      {isAsking && (
        <Notice
          tone="warning"
          role="alertdialog"
          aria-labelledby={titleId}
          onKeyDown={({ key }) => key === 'Escape' && setAsking(false)}
        >
          <p id={titleId} className="font-semibold">
            {t('profile.photos.deleteTitle')}
          </p>
          <div className="mt-2 flex gap-2">
            <AppButton size="sm" variant="danger" onClick={onDelete}>
              {t('profile.photos.deleteConfirm')}
            </AppButton>
            <AppButton ref={cancel} size="sm" onClick={() => setAsking(false)}>
              {t('profile.cancel')}
            </AppButton>
          </div>
        </Notice>
      )}
    </fieldset>
  )
}
