import type { Clock } from '../../page/clock.ts'
import { createWrites, type Write } from '../create-writes.ts'

/** Presses the button of a form that stays open, and tells what the form says then. */
export function createPresses(clock: Clock) {
  const writes = createWrites({ clock, isOffline: () => false })

  return async function press<Result, Known, Words>(
    one: Write<Result, Known, Words>,
    subject = 'the form',
  ): Promise<'saved' | 'failed' | 'unsure' | undefined> {
    let told: 'saved' | 'failed' | 'unsure' | undefined
    const form = {
      onSaved: () => {
        told = 'saved'
      },
      onFailed: (_: unknown, isUnsure: boolean) => {
        told = isUnsure ? 'unsure' : 'failed'
      },
    }
    const leave = writes.watch(subject, form)
    await writes.write(subject, one, form)
    leave()
    return told
  }
}
