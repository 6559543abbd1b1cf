import { systemClock } from '#core/page/clock.ts'
import { onTouch, pageSound } from '#core/page/sound.ts'
import { toast } from '#ui/toast.ts'
import { liveTexts } from '../texts.ts'
import { soundContainer } from './remote-sound.ts'

const TOUCH_FOR_SOUND = 'touch-for-sound'

/** How this page plays the others of any session. */
export const pageSoundParts = {
  clock: systemClock,
  addSoundElement: () => soundContainer().appendChild(new Audio()),
  keepSoundOpen: pageSound.keepOpen,
  askForTouch() {
    const text = liveTexts()('live.media.touchForSound')
    toast(text, { id: TOUCH_FOR_SOUND, duration: Number.POSITIVE_INFINITY })
    return () => toast.dismiss(TOUCH_FOR_SOUND)
  },
  onTouch,
}
