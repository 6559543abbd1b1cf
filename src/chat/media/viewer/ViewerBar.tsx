/*
 * Draws the row of buttons above the stage and keeps no view of its own: each press works out a
 * new PictureView from the one it was given and hands it to setView. The buttons for zoom, turning
 * and resetting are there for pictures only, while saving and closing are there for any file.
 */
import { Download, RotateCw, X, ZoomIn, ZoomOut } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useSaving } from '../use-saving.ts'
import {
  FITTED,
  isFitted,
  LEAST_ZOOM,
  MOST_ZOOM,
  type PictureView,
  turned,
  zoomed,
} from './picture-view.ts'

interface ViewerBarProps {
  url: string
  id: string | null
  isImage: boolean
  view: PictureView
  setView: (view: PictureView) => void
  close: () => void
}

/**
 * The zoom buttons go dead at the limits that zoomed also clamps to: from 1, two presses of 0.25
 * reach the least, 0.5. Reset shows only while the view differs from FITTED; since turned wraps at
 * 360, four turns alone make it vanish again.
 */
export function ViewerBar({ url, id, isImage, view, setView, close }: ViewerBarProps) {
  const { t } = useTranslation()
  // With an id a download address is asked for first, and the shown one serves if that fails. No
  // name is passed, so saveFile makes one from the time.
  const { isSaving, save } = useSaving({ shown: url, attachmentId: id })
  return (
    <div className="flex flex-none items-center justify-end px-2 py-1">
      {isImage && (
        <div className="me-auto flex items-center">
          <IconButton
            aria-label={t('media.zoomOut')}
            disabled={view.zoom <= LEAST_ZOOM}
            onClick={() => setView(zoomed(view, -1))}
          >
            <ZoomOut aria-hidden="true" size={22} />
          </IconButton>
          <bdi dir="ltr" className="min-w-10 text-center text-caption tabular-nums">
            {Math.round(view.zoom * 100)}%
          </bdi>
          <IconButton
            aria-label={t('media.zoomIn')}
            disabled={view.zoom >= MOST_ZOOM}
            onClick={() => setView(zoomed(view, 1))}
          >
            <ZoomIn aria-hidden="true" size={22} />
          </IconButton>
          <IconButton aria-label={t('media.rotate')} onClick={() => setView(turned(view))}>
            <RotateCw aria-hidden="true" size={22} />
          </IconButton>
          {!isFitted(view) && (
            <button
              type="button"
              onClick={() => setView(FITTED)}
              className="qu-hit rounded-pill bg-live-pill px-2.5 py-1 text-caption font-semibold"
            >
              {t('media.reset')}
            </button>
          )}
        </div>
      )}
      <IconButton aria-label={t('media.download')} disabled={isSaving} onClick={save}>
        {isSaving ? <Spinner size={22} /> : <Download aria-hidden="true" size={22} />}
      </IconButton>
      <IconButton aria-label={t('actions.close')} data-initial-focus="" onClick={close}>
        <X aria-hidden="true" size={22} />
      </IconButton>
    </div>
  )
}
