import { AssistantSourceSheet } from './AssistantSourceSheet.tsx'
import { AttachmentSourceSheet } from './AttachmentSourceSheet.tsx'
import type { AttachmentSource } from './attachment-sources.ts'
import type { DisappearingTimer } from './disappearing-timers.ts'
import { MicrophoneSheet } from './MicrophoneSheet.tsx'
import { TimerSheet } from './TimerSheet.tsx'

export type ComposerSheet = 'sources' | 'assistantSources' | 'timer' | 'microphone'

export interface ComposerSheetsProps {
  openSheet: ComposerSheet | null
  onClose: () => void
  onChooseSource: (source: AttachmentSource) => void
  timer: DisappearingTimer
  onChooseTimer: (timer: DisappearingTimer) => void
  onAllowMicrophone: () => void
}

/** Whatever the composer opens. */
export function ComposerSheets({ openSheet, onClose, ...rest }: ComposerSheetsProps) {
  const stateOf = (sheet: ComposerSheet) => ({
    open: openSheet === sheet,
    onOpenChange: (isOpen: boolean) => {
      if (!isOpen) onClose()
    },
  })
  return (
    <>
      <AttachmentSourceSheet {...stateOf('sources')} onChoose={rest.onChooseSource} />
      <AssistantSourceSheet {...stateOf('assistantSources')} onChoose={rest.onChooseSource} />
      <TimerSheet {...stateOf('timer')} timer={rest.timer} onChoose={rest.onChooseTimer} />
      <MicrophoneSheet {...stateOf('microphone')} onContinue={rest.onAllowMicrophone} />
    </>
  )
}
