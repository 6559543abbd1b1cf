import type { Clock } from '../page/clock.ts'
import { type TokenSource, tokenAfterRefusal } from '../session/refused-token.ts'

const HTTP_TIMEOUT_MS = 20_000

export interface HttpOptions {
  /** Absent and null values are left out. */
  params?: Record<string, string | number | boolean | null | undefined>
  headers?: Record<string, string>
  timeoutMs?: number
  signal?: AbortSignal
  /** Send no token, and leave a 401 alone. */
  skipAuth?: boolean
  /** Send the token, but pass a 401 on as it is. */
  skipRefresh?: boolean
  /** Sends it also when the page closes in that moment. */
  keepalive?: boolean
}

export interface HttpAnswer<Data> {
  status: number
  data: Data
  /** Only a refusal's: they may say how long to wait. */
  headers?: Headers
}

/** A call that did not succeed; without a `response` no answer of the service came. */
export class HttpError extends Error {
  override name = 'HttpError'
  readonly response: HttpAnswer<unknown> | undefined
  /** Why no answer came, mostly in the browser's words. */
  readonly reason: unknown

  constructor(message: string, response?: HttpAnswer<unknown>, reason?: unknown) {
    super(message)
    this.response = response
    this.reason = reason
  }
}

export interface HttpClient {
  get<Data = unknown>(url: string, options?: HttpOptions): Promise<HttpAnswer<Data>>
  delete<Data = unknown>(
    url: string,
    body?: unknown,
    options?: HttpOptions,
  ): Promise<HttpAnswer<Data>>
  post<Data = unknown>(
    url: string,
    body?: unknown,
    options?: HttpOptions,
  ): Promise<HttpAnswer<Data>>
  put<Data = unknown>(url: string, body?: unknown, options?: HttpOptions): Promise<HttpAnswer<Data>>
  patch<Data = unknown>(
    url: string,
    body?: unknown,
    options?: HttpOptions,
  ): Promise<HttpAnswer<Data>>
}

function addressOf(url: string, params: HttpOptions['params'] = {}): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(params)) {
    if (value !== undefined && value !== null) query.set(name, String(value))
  }
  const text = query.toString()
  return text ? `${url}${url.includes('?') ? '&' : '?'}${text}` : url
}

/**
 * No service answers with markup. A proxy or a hotel's network does, and calls that a success: it would
 * confirm a write that nobody has heard of, and read as "there is nothing".
 */
export const isWebPage = (body: string) => /^\s*</.test(body)

/** Error pages of proxies are no JSON: their text is all there is to know. */
function parsed(text: string): unknown {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/**
 * The one way to the services: it carries the session's token and answers a refused one with a
 * refresh and one replay. Nothing else is repeated here; reads are, by the read cache.
 */
export function createHttpClient(
  fetch: typeof globalThis.fetch,
  session: TokenSource,
  clock: Clock,
): HttpClient {
  async function send<Data>(
    method: string,
    url: string,
    body: unknown,
    options: HttpOptions,
    authorization: string | undefined,
  ): Promise<HttpAnswer<Data>> {
    const headers = new Headers(options.headers)
    if (body !== undefined) headers.set('Content-Type', 'application/json')
    if (authorization) headers.set('Authorization', authorization)

    const abort = new AbortController()
    const stop = () => abort.abort()
    options.signal?.addEventListener('abort', stop)
    if (options.signal?.aborted) stop()
    const timeoutMs = options.timeoutMs ?? HTTP_TIMEOUT_MS
    let timedOut = false
    const timer = clock.setTimeout(() => {
      timedOut = true
      stop()
    }, timeoutMs)

    let response: Response
    let data: unknown
    try {
      response = await fetch(addressOf(url, options.params), {
        method,
        headers,
        body: body === undefined ? undefined : JSON.stringify(body),
        signal: abort.signal,
        keepalive: options.keepalive,
      })
      const text = await response.text()
      if (response.ok && isWebPage(text)) throw new Error('A web page answered')
      data = parsed(text)
    } catch (reason) {
      const why = timedOut ? `timed out after ${timeoutMs} ms` : 'got no answer'
      throw new HttpError(`${method} ${url} ${why}`, undefined, reason)
    } finally {
      clock.clearTimeout(timer)
      options.signal?.removeEventListener('abort', stop)
    }
    const { status } = response
    const answer = { status, data }
    if (!response.ok) {
      throw new HttpError(`${method} ${url} answered ${status}`, {
        ...answer,
        headers: response.headers,
      })
    }
    return answer as HttpAnswer<Data>
  }

  async function request<Data>(
    method: string,
    url: string,
    body: unknown,
    options: HttpOptions = {},
  ): Promise<HttpAnswer<Data>> {
    if (options.skipAuth) return send(method, url, body, options, undefined)

    const own = new Headers(options.headers).get('Authorization')
    const token = own?.replace('Bearer ', '') ?? session.storedToken()
    try {
      return await send(method, url, body, options, token ? `Bearer ${token}` : undefined)
    } catch (error) {
      const refused = error instanceof HttpError && error.response?.status === 401
      if (!refused || options.skipRefresh) throw error
      const renewed = await tokenAfterRefusal(session, token)
      if (!renewed) throw error
      return send(method, url, body, options, `Bearer ${renewed}`)
    }
  }

  return {
    get: (url, options) => request('GET', url, undefined, options),
    delete: (url, body, options) => request('DELETE', url, body, options),
    post: (url, body, options) => request('POST', url, body, options),
    put: (url, body, options) => request('PUT', url, body, options),
    patch: (url, body, options) => request('PATCH', url, body, options),
  }
}
