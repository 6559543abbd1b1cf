import { useState } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import type { Stage } from '../stage/use-stage.ts'
import { LiveSheet, SheetSwitch } from './LiveSheet.tsx'

interface JoinStageSheetProps {
  stage: Stage
  words: Record<'title' | 'description' | 'microphone' | 'camera' | 'join', string>
  cameraNeedsMicrophone?: boolean
}

/** The choice of devices, after an invitation was accepted. Each time, both begin switched off. */
export function JoinStageSheet(props: JoinStageSheetProps) {
  const { stage, words } = props
  return (
    <LiveSheet
      open={stage.isChoosing}
      onOpenChange={stage.stopChoosing}
      title={words.title}
      description={words.description}
      showsDescription
    >
      <DeviceChoices {...props} />
    </LiveSheet>
  )
}

function DeviceChoices({ stage, words, cameraNeedsMicrophone }: JoinStageSheetProps) {
  const [microphone, setMicrophone] = useState(false)
  const [wantsCamera, setWantsCamera] = useState(false)
  const mayHaveCamera = microphone || !cameraNeedsMicrophone
  const camera = mayHaveCamera && wantsCamera
  return (
    <>
      <SheetSwitch label={words.microphone} checked={microphone} onChange={setMicrophone} />
      {stage.event?.mediaKind === 'video' && (
        <SheetSwitch
          label={words.camera}
          checked={camera}
          disabled={!mayHaveCamera}
          onChange={setWantsCamera}
        />
      )}
      <AppButton
        variant="primary"
        size="lg"
        block
        className="mt-4"
        busy={stage.busy}
        onClick={() => stage.joinStage({ microphone, camera })}
      >
        {words.join}
      </AppButton>
    </>
  )
}
