import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { usePreviewUrl } from '#uploads/pictures/use-preview-url.ts'
import { cropObjectPosition } from './crop.ts'

interface CropPanelProps {
  file: File
  disabled: boolean
  onSend: (position: number) => void
  /** This browser cannot show the file. */
  onUnreadable: () => void
  onCancel: () => void
}

export function CropPanel({ file, disabled, onSend, onUnreadable, onCancel }: CropPanelProps) {
  const { t } = useTranslation('journey')
  const titleId = useId()
  const [percent, setPercent] = useState(50)

  return (
    <fieldset
      aria-labelledby={titleId}
      disabled={disabled}
      className="flex min-w-0 flex-col gap-3 border-y border-hairline py-3"
    >
      <div>
        <h3
          ref={useArrivalFocus()}
          id={titleId}
          tabIndex={-1}
          className="font-bold text-heading outline-none"
        >
          {t('profile.photos.crop.title')}
        </h3>
        <MutedText>{t('profile.photos.crop.hint')}</MutedText>
      </div>
      <img
        src={usePreviewUrl(file)}
        onError={onUnreadable}
        alt={t('profile.photos.crop.preview')}
        style={{ objectPosition: cropObjectPosition(percent / 100) }}
        className="size-44 self-center rounded-pill bg-cream-warm object-cover"
      />
      <input
        type="range"
        dir="ltr"
        aria-label={t('profile.photos.crop.position')}
        value={percent}
        onChange={(event) => setPercent(event.target.valueAsNumber)}
        className="h-tap w-full accent-teal"
      />
      <div className="grid grid-cols-2 gap-2">
        <AppButton variant="primary" busy={disabled} onClick={() => onSend(percent / 100)}>
          {t('profile.photos.crop.send')}
        </AppButton>
        <AppButton onClick={onCancel}>{t('profile.cancel')}</AppButton>
      </div>
    </fieldset>
  )
}
