import type { Page } from '@playwright/test'
import { callOf } from './steps.ts'

interface Controls {
  switchDevice(kind: MediaDeviceKind, deviceId: string): Promise<void>
  startScreenShare(): Promise<unknown>
}

interface Hook {
  memoizedState?: { actions?: Controls }[]
  next?: Hook
}

interface Fiber {
  memoizedState?: Hook
  return?: Fiber
}

/**
 * What `useRoomCall` has given the running call's screen. That screen has no key to change a device or
 * to share, and only a real browser shows what the library makes of either.
 */
export const sessionControlsOf = (page: Page) =>
  callOf(page)
    .getByRole('button', { name: 'End call' })
    .evaluateHandle((key) => {
      const own = Object.entries(key).find(([name]) => name.startsWith('__reactFiber$'))
      for (let fiber: Fiber | undefined = own?.[1]; fiber; fiber = fiber.return) {
        for (let hook = fiber.memoizedState; hook; hook = hook.next) {
          const actions = hook.memoizedState?.[0]?.actions
          if (actions?.switchDevice) return actions
        }
      }
      throw new Error('No screen above this key uses `useRoomCall`')
    })
