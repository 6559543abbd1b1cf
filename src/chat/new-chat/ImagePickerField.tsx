/*
 * Lets a person choose one picture, see it and take it away again. The chosen file belongs to the
 * parent: a pick passes pictureFault, goes up through onSelect and comes back as the file prop,
 * which swaps the dashed button for the preview. A file is tested twice, first by its type and
 * size, then by whether the browser can draw it.
 */
import { ImagePlus, X } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { toast } from '#ui/toast.ts'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { usePreviewUrl } from '#uploads/pictures/use-preview-url.ts'
import { pictureFault } from './group-picture.ts'
import '#uploads/texts.ts'

/**
 * The empty button and the preview take the same class, so the field keeps its size when a picture
 * comes or goes.
 */
const SHAPES = { square: 'size-24', cover: 'h-24 w-full' }

interface ImagePickerFieldProps {
  label: string
  file: File | null
  onSelect: (file: File) => void
  onClear: () => void
  disabled?: boolean
  shape: keyof typeof SHAPES
}

/** One picture, which may be left out. */
export function ImagePickerField(props: ImagePickerFieldProps) {
  const { label, file, onSelect, onClear, disabled, shape } = props
  const { t } = useTranslation()
  const labelId = useId()
  /** Refuses a file that cannot be drawn: the service would do so only once the group is made. */
  function refuseUnreadable(): void {
    toast.error(t('upload.failed.type'))
    onClear()
  }
  // A refused file never reaches onSelect, so the field stays empty. The type counts before the
  // size: a huge video is called no image, not too big.
  const { openFilePicker, fieldProps } = useFilePicker(([picked]) => {
    const fault = pictureFault(picked)
    if (fault === 'notAnImage') toast.error(t('newChat.notAnImage'))
    else if (fault) toast.error(t('newChat.imageTooBig'))
    else onSelect(picked)
  })
  return (
    <div className="min-w-0">
      <FieldLabel id={labelId} className="mb-1.5 block">
        {label} <span className="font-medium">{t('newChat.optional')}</span>
      </FieldLabel>
      <input type="file" hidden {...fieldProps} />
      {file ? (
        <div className={`relative ${SHAPES[shape]}`}>
          <Preview file={file} onUnreadable={refuseUnreadable} />
          <IconButton
            aria-label={t('newChat.removeImage', { label })}
            disabled={disabled}
            onClick={onClear}
            className="qu-hit absolute -end-0.5 -top-0.5 size-7 rounded-pill bg-brand text-on-dark hover:bg-brand"
          >
            <X aria-hidden="true" size={16} />
          </IconButton>
        </div>
      ) : (
        <button
          type="button"
          aria-describedby={labelId}
          disabled={disabled}
          onClick={() => openFilePicker({ accept: 'image/*' })}
          className={`flex flex-col items-center justify-center gap-1.5 rounded-field border-[1.5px] border-dashed border-input-border text-small font-medium text-teal transition-colors duration-fast hover:bg-page disabled:opacity-45 ${SHAPES[shape]}`}
        >
          <ImagePlus aria-hidden="true" size={22} />
          {t('newChat.addImage')}
        </button>
      )}
    </div>
  )
}

/**
 * A component of its own, since usePreviewUrl is a hook and may not be called only when there is a
 * file. A file with an image type but broken contents passes pictureFault and fails here, at
 * onError.
 */
function Preview({ file, onUnreadable }: { file: File; onUnreadable: () => void }) {
  return (
    <img
      src={usePreviewUrl(file)}
      onError={onUnreadable}
      alt=""
      className="size-full rounded-field border border-hairline bg-cream-warm object-cover"
    />
  )
}
