import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createLab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createLumethClient } from '../api/lumeth-api.ts'
import { createFinanceClient } from '../income/finance-api.ts'

/** The clients of somebody's device, on a network that may deliver what it was given long after it was cut. */
export function onLab(phone: string) {
  const clock = createFakeClock()
  const lab = createLab({ clock })
  const held: { path: RegExp; deliver(): void }[] = []

  const fetch: typeof globalThis.fetch = async (input, init) => {
    const request = new Request(input, init)
    const one = held.find(({ path }) => path.test(`${request.method} ${request.url}`))
    if (!one) return lab.fetch(input, init)
    held.splice(held.indexOf(one), 1)
    const late = new Request(request, { signal: null })
    one.deliver = () => void lab.fetch(late)
    throw new TypeError('The connection broke')
  }

  const tab = createFakeDevice(fetch, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(phone)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  const http = createHttpClient(fetch, tab, clock)
  return {
    lab,
    clock,
    lumeth: createLumethClient(lab.config.journeyApiBaseUrl, http),
    finance: createFinanceClient('http://app.lab/api/finance', http),
    /** The next such call gets no answer. It reaches the service once the result is called. */
    holdBack(path: RegExp): () => Promise<void> {
      const one = { path, deliver: (): void => {} }
      held.push(one)
      return () => {
        one.deliver()
        return clock.settle()
      }
    },
  }
}
