/*
 * Draws a small chip from the mute state that useMuteState reads and shares through the query
 * cache.
 */
import { BellOff } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Chip } from '#ui/controls/Chip.tsx'
import { useMuteState } from './use-mute-state.ts'

interface MutedChipProps {
  conversationId: string
  className?: string
}

/** Says that a conversation sends no notices; nothing while it does. */
export function MutedChip({ conversationId, className }: MutedChipProps) {
  const { t } = useTranslation('details')
  // While the state is still undefined the chip stays away, so it does not flash up for a
  // conversation that turns out not to be muted.
  if (useMuteState(conversationId)?.muted !== true) return null
  return (
    <Chip icon={<BellOff />} className={className}>
      {t('muteChip')}
    </Chip>
  )
}
