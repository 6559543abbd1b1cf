import type { Lab } from '../lab.ts'

// biome-ignore lint/suspicious/noExplicitAny: a test reads of an answer what it expects there
type Fields = Record<string, any>

/** Somebody's device, as bare as a service's test needs it. */
export function deviceOf(lab: Lab, phone: string) {
  const { uid, access_token: token } = lab.driver.signIn(phone)
  const { apiBaseUrl } = lab.config

  return {
    uid,

    async ask(method: string, path: string, body?: object): Promise<Fields> {
      const response = await lab.fetch(apiBaseUrl + path, {
        method,
        headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
        body: body && JSON.stringify(body),
      })
      return { status: response.status, ...(await response.json()) }
    },

    /** Opens a socket, and keeps these events of it until they are taken. */
    listen(events: string[], address = apiBaseUrl) {
      const socket = lab.connect(address, { auth: { token } })
      const heard: Fields[] = []
      for (const event of events) socket.on(event, (fields) => heard.push({ event, ...fields }))
      socket.connect()
      return { socket, take: () => heard.splice(0) }
    },
  }
}
