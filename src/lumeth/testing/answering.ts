import { type HttpClient, HttpError } from '#core/http/http-client.ts'

/** A service that gives one answer to everything, and notes what it was asked. */
export function answering(data: unknown, status = 200) {
  const calls: [method: string, url: string, body: unknown][] = []
  const call =
    (method: string) =>
    async <Data>(url: string, body?: unknown) => {
      calls.push([method, url, body])
      if (status >= 400) throw new HttpError('refused', { status, data })
      return { status, data: data as Data }
    }
  const http: HttpClient = {
    get: call('get'),
    post: call('post'),
    put: call('put'),
    patch: call('patch'),
    delete: call('delete'),
  }
  return { http, calls }
}
