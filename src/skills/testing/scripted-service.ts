import { type HttpClient, HttpError, type HttpOptions } from '#core/http/http-client.ts'

/** A status and its body, or no answer at all. */
export type Reply = [status: number, data?: unknown] | 'lost'

/** Gives these replies in turn, and notes what it was asked. */
export function scriptedService(...replies: Reply[]) {
  const calls: ({ request: string; body: unknown } & HttpOptions)[] = []
  const send = (method: string) => async (url: string, body?: unknown, options?: HttpOptions) => {
    const reply = replies[calls.length] ?? 'lost'
    calls.push({ request: `${method} ${url}`, body, ...options })
    if (reply === 'lost') throw new HttpError('no answer')
    const answer = { status: reply[0], data: reply[1] as never }
    if (answer.status > 299) throw new HttpError('refused', answer)
    return answer
  }
  const http: HttpClient = {
    get: (url, options) => send('GET')(url, undefined, options),
    post: send('POST'),
    put: send('PUT'),
    patch: send('PATCH'),
    delete: send('DELETE'),
  }
  return { http, calls }
}
