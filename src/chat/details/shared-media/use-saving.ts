import { useTranslation } from 'react-i18next'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { saveFile } from '../../media/save-file.ts'
import type { GalleryItem } from './gallery-items.ts'

export function useSaving({ id, name }: GalleryItem) {
  const { t } = useTranslation('chat')
  const { busy: isSaving, alone } = useOneAtATime()
  const save = () =>
    void alone(() =>
      saveFile({ attachmentId: id, name }).catch(() => toast.error(t('media.failedFile'))),
    )
  return { isSaving, save }
}
