import type { Clock } from '../../page/clock.ts'
import { createWrites, type Trouble, type Write } from '../create-writes.ts'

/** Presses the button of a form that stays open, and tells what the form says then. */
export function createPresses(clock: Clock) {
  const writes = createWrites({ clock, isOffline: () => false })

  return async function press<Result, Known, Words>(
    one: Write<Result, Known, Words>,
    subject = 'the form',
  ): Promise<'saved' | Trouble['why'] | undefined> {
    let told: 'saved' | Trouble['why'] | undefined
    const form = {
      onSaved: () => {
        told = 'saved'
      },
      onTrouble: ({ why }: Trouble) => {
        told = why
      },
    }
    const leave = writes.watch(subject, form)
    await writes.write(subject, one, form)
    leave()
    return told
  }
}
