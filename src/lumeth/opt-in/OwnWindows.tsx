import { CalendarClock } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import { lumethKeys } from '../keys.ts'

/** The only way to care that was agreed on before, while the list of families is not there. */
export function OwnWindows({ onOpen }: { onOpen: () => void }) {
  const { t } = useTranslation('lumeth')
  const { data } = useLoader(lumethKeys.windows, lumethApi.windows, { notNewest: null })
  if (!data?.length) return null
  return (
    <AppButton onClick={onOpen}>
      <CalendarClock aria-hidden="true" size={20} />
      {t('list.myWindows')}
    </AppButton>
  )
}
