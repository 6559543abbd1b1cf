import { AssistantSourceSheet } from './attachments/AssistantSourceSheet.tsx'
import { AttachmentSourceSheet } from './attachments/AttachmentSourceSheet.tsx'
import type { AttachmentSource } from './attachments/attachment-sources.ts'
import type { DisappearingTimer } from './timer/disappearing-timers.ts'
import { TimerSheet } from './timer/TimerSheet.tsx'
import { MicrophoneSheet } from './voice/MicrophoneSheet.tsx'

export type ComposerSheet = 'sources' | 'assistantSources' | 'timer' | 'microphone'

export interface ComposerSheetsProps {
  openSheet: ComposerSheet | null
  onClose: () => void
  onChooseSource: (source: AttachmentSource) => void
  timer: DisappearingTimer
  onChooseTimer: (timer: DisappearingTimer) => void
  onAllowMicrophone: () => void
}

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
