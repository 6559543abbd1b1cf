/*
 * Shows the account's photo or a fallback, with buttons to pick a new picture and to remove the
 * present one. The photo object comes from the parent, which thereby owns the upload state; this
 * component only calls upload and remove and redraws from address and isBusy. While busy, picking
 * is disabled and removing is hidden, so no second change can start from here.
 */
import type { ReactNode } from 'react'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import type { useAccountPhoto } from './use-account-photo.ts'

type Text = 'addPhoto' | 'optional' | 'changePhoto' | 'uploading' | 'removePhoto'

interface PhotoControlsProps {
  photo: ReturnType<typeof useAccountPhoto>
  /** Stands in for the picture. */
  fallback: ReactNode
  /** Each screen has these words in its own catalogue. */
  say: (text: Text) => string
}

/** The account's photo, with the buttons that change and remove it. */
export function PhotoControls({ photo, fallback, say }: PhotoControlsProps) {
  const { address, isBusy } = photo
  // Takes only the first chosen file. The promise is not awaited, so progress shows solely through
  // photo.
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => void photo.upload(file))
  // Until there is a url for the address, the fallback is all that is drawn.
  const url = useAssetUrl(address)

  const pickText = address ? say('changePhoto') : `${say('addPhoto')} ${say('optional')}`
  return (
    <div className="flex flex-wrap items-center gap-3">
      <span className="relative flex flex-none">
        <Avatar size={64} tone="neutral">
          {url && <AvatarImage src={url} />}
          <AvatarFallback>{fallback}</AvatarFallback>
        </Avatar>
        {isBusy && (
          <span className="absolute inset-0 grid place-items-center rounded-pill bg-scrim text-on-dark">
            <Spinner />
          </span>
        )}
      </span>
      <input type="file" hidden {...fieldProps} />
      <AppButton disabled={isBusy} onClick={() => openFilePicker({ accept: 'image/*' })}>
        {isBusy ? say('uploading') : pickText}
      </AppButton>
      {address && !isBusy && (
        <AppButton variant="text" onClick={() => void photo.remove()}>
          {say('removePhoto')}
        </AppButton>
      )}
    </div>
  )
}
