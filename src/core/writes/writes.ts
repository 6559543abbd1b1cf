import { systemClock } from '../page/clock.ts'
import { holdPageWhile } from '../page/hold-while.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { createWrites } from './create-writes.ts'

/** The page's one register of the writes that forms and buttons make. */
export const writes = createWrites({ clock: systemClock, isOffline: () => !navigator.onLine })

holdPageWhile(writes.store, (state) =>
  [...state.writes.values()].some(({ phase }) => phase === 'running' || phase === 'unsure'),
)
onSignOut('stores', writes.rest)
onSignOut('words', writes.reset)
