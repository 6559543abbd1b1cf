import type { PersonaCode } from '../ground/accounts.ts'
import type { Lab } from '../lab.ts'

/** Calls the addresses under `base` as this person. The answer's fields stand beside its `http` status. */
export function callerAt(lab: Lab, base: string, phone: string, apc?: PersonaCode) {
  return async (method: string, path: string, body?: object, headers: object = {}) => {
    const Authorization = `Bearer ${lab.driver.signIn(phone, apc).access_token}`
    const response = await lab.fetch(base + path, {
      method,
      headers: { 'Content-Type': 'application/json', Authorization, ...headers },
      body: body && JSON.stringify(body),
    })
    const answer = JSON.parse((await response.text()) || '{}')
    return { http: response.status, ...(Array.isArray(answer) ? { list: answer } : answer) }
  }
}
