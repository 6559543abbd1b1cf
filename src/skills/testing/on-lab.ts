import { expect, onTestFinished } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createLab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createSkillsClient } from '../api/skills-client.ts'
import { createPlanClient } from '../care-plan/plan-client.ts'
import { createPractitionerCarePlan } from '../care-plan/practitioner-plan.ts'

/** The clients of several people, on services that complain of every call no right client makes. */
export function onLab(start?: number) {
  const clock = createFakeClock(start)
  const lab = createLab({ clock })
  onTestFinished(() => expect(lab.complaints).toEqual([]))
  const { authBaseUrl, skillsApiBaseUrl, planApiBaseUrl } = lab.config

  function clientsOf(...who: Parameters<typeof lab.driver.signIn>) {
    const tab = createFakeDevice(lab.fetch, clock, authBaseUrl).openTab()
    const { access_token } = lab.driver.signIn(...who)
    const http = createHttpClient(lab.fetch, { ...tab, storedToken: () => access_token }, clock)
    const samePersonCheck = () => () => true
    const page = { clock, samePersonCheck, deleteEvidenceObject: async () => undefined }
    return {
      http,
      skills: createSkillsClient(skillsApiBaseUrl, http, clock, samePersonCheck),
      given: createPractitionerCarePlan(planApiBaseUrl, http),
      ...createPlanClient(planApiBaseUrl, http, page),
    }
  }
  const loseAnswer = (path: string) => lab.driver.fault({ method: 'POST', path, lose: 'answer' })
  return { driver: lab.driver, config: lab.config, clock, clientsOf, loseAnswer }
}
