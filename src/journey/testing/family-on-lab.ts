import { createJourneyClient } from '#account/child/journey-client.ts'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createLab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM } from '../../../services/testing/people.ts'

/** A signed-in family's client, and the truth about its child. Of Elham's nothing is recorded yet. */
export function familyOnLab(phone = ELHAM) {
  const clock = createFakeClock()
  const lab = createLab({ clock })
  const tab = createFakeDevice(lab.fetch, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(phone)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  const http = createHttpClient(lab.fetch, tab, clock)
  const api = createJourneyClient(lab.config.journeyApiBaseUrl, http, clock)
  return { lab, clock, api, child: lab.driver.child(phone) }
}
