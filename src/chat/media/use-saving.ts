/*
 * Runs saveFile through useOneAtATime for a button, and turns a rejection into a translated toast,
 * so save itself never rejects.
 */
import { useTranslation } from 'react-i18next'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { type KeptFile, saveFile } from './save-file.ts'

export function useSaving(file: KeptFile) {
  const { t } = useTranslation('chat')
  const { busy: isSaving, alone } = useOneAtATime()
  const save = () =>
    void alone(() => saveFile(file).catch(() => toast.error(t('media.failedFile'))))
  return { isSaving, save }
}
