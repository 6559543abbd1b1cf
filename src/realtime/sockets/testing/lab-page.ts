import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import type { Lab } from '../../../../services/lab.ts'
import type { FakeClock } from '../../../../services/testing/fake-clock.ts'
import { createSocketLogger } from '../socket-log.ts'
import type { PageSignal, SocketPage } from '../socket-page.ts'

/** A page whose sockets end in a lab of the same process. */
export function createLabPage(lab: Lab, clock: FakeClock) {
  const tab = createFakeDevice(lab.fetch, clock, lab.config.authBaseUrl).openTab()
  const listeners = new Set<(signal: PageSignal) => void>()
  const page: SocketPage = {
    clock,
    random: () => 0.5,
    loadSocketClient: async () => lab.connect,
    onSignal(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    session: { ...tab, currentUserId: () => tab.state().userId },
    log: createSocketLogger(clock),
  }
  return {
    page,
    tab,
    signal(signal: PageSignal): void {
      for (const listener of listeners) listener(signal)
    },
    /** Returns the access token. */
    signIn(phone: string): string {
      const { access_token, refresh_token, expires_in } = lab.driver.signIn(phone)
      tab.applyLoginSession({
        accessToken: access_token,
        refreshToken: refresh_token,
        expiresIn: expires_in,
      })
      return access_token
    },
    /** Connections that are opened from now on stand, but nothing more is heard of them. */
    losePings(): void {
      page.loadSocketClient = async () => (address, options) =>
        Object.assign(lab.connect(address, options), { io: { on: () => {} } })
    },
    /** What the log says, in its order. */
    logged: () => page.log.getBuffer().map(({ summary }) => summary),
  }
}
