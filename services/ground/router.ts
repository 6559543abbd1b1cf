import { Malformed, record, type Shape, type Values } from './fields.ts'

/** A request, whichever way it came. */
export interface Incoming {
  method: string
  url: URL
  headers: Headers
  body: Uint8Array<ArrayBuffer>
  /** The length of a body that was measured and dropped. */
  size?: number
}

/** Who makes a call, by the access token it carries. */
export interface Caller {
  uid: string
  apc: string
}

interface Rules {
  /** The call carries an access token; without this it must not carry one. */
  bearer?: boolean
  params?: Shape
  query?: Shape
  body?: Shape
  /** The call may come without a body; none of its fields is given then. */
  mayBeEmpty?: boolean
  /** The call carries a file in place of fields. */
  file?: boolean
  /** Headers of our own that the call may carry, in lower case. */
  headers?: readonly string[]
}

type Read<S> = S extends Shape ? Values<S> : Record<string, never>

interface Call<R extends Rules> {
  caller: R['bearer'] extends true ? Caller : undefined
  params: Read<R['params']>
  query: Read<R['query']>
  body: Read<R['body']>
  file: Uint8Array<ArrayBuffer>
  size: number
  headers: Headers
  /** Where the caller found this service. */
  origin: string
}

export interface Route {
  method: string
  path: string
  rules: Rules
  answer(call: Call<Rules>): unknown
}

/**
 * An endpoint and everything it accepts. `answer` returns the body of the answer, nothing for an
 * empty one, a whole `Response` where that is no JSON, or throws a `Refusal`. A segment of the path that begins with ":" is a parameter.
 */
export function route<const R extends Rules>(
  method: string,
  path: string,
  rules: R,
  answer: (call: Call<R>) => unknown,
): Route {
  return { method, path, rules, answer: answer as Route['answer'] }
}

/** The service understood the call, and says no. */
export class Refusal extends Error {
  override name = 'Refusal'
  readonly status: number
  readonly extra: Record<string, unknown>

  /** With a `code`, the message begins with it, as some clients look for it there. */
  constructor(status: number, message: string, extra: Record<string, unknown> = {}) {
    super(typeof extra.code === 'string' ? `${extra.code}: ${message}` : message)
    this.status = status
    this.extra = extra
  }

  toResponse(): Response {
    const body = { statusCode: this.status, message: this.message, ...this.extra }
    return Response.json(body, { status: this.status })
  }
}

/** What browsers and proxies add by themselves. */
const ORDINARY_HEADERS =
  /^(accept|accept-.*|cache-control|connection|content-length|content-type|cookie|dnt|host|if-.*|origin|pragma|priority|range|referer|save-data|sec-.*|te|upgrade-insecure-requests|user-agent)$/

/** The text behind an escaped part of an address, or the part itself when it is escaped wrongly. */
export function decoded(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}

function paramsOf(pattern: string, path: string): Record<string, string> | null {
  const wanted = pattern.split('/')
  const given = path.split('/')
  if (wanted.length !== given.length) return null
  const params: Record<string, string> = {}
  for (const [index, segment] of wanted.entries()) {
    const value = given[index] ?? ''
    if (segment.startsWith(':') && value) params[segment.slice(1)] = decoded(value)
    else if (segment !== value) return null
  }
  return params
}

function queryOf(url: URL): Record<string, string> {
  const query: Record<string, string> = {}
  for (const [name, value] of url.searchParams) {
    if (name in query) throw new Malformed(`query.${name}`, 'is given twice')
    query[name] = value
  }
  return query
}

function bodyOf({ body, headers }: Incoming, rules: Rules): unknown {
  if (rules.mayBeEmpty && body.length === 0) return {}
  if (!rules.body) {
    if (body.length > 0) throw new Malformed('body', 'must be empty')
    return {}
  }
  if (!headers.get('content-type')?.startsWith('application/json')) {
    throw new Malformed('Content-Type', 'must be application/json')
  }
  try {
    return JSON.parse(new TextDecoder().decode(body))
  } catch {
    throw new Malformed('body', 'must be JSON')
  }
}

function checkHeaders(headers: Headers, { bearer, headers: own = [] }: Rules): void {
  for (const name of headers.keys()) {
    const known = ORDINARY_HEADERS.test(name) || own.includes(name)
    if (!known && !(bearer && name === 'authorization')) {
      throw new Malformed(`header ${name}`, 'is not accepted here')
    }
  }
}

/**
 * Answers a call from a table of routes, or returns null when none has its address. What a client
 * must never send is refused with its name, and reported to `complain`.
 */
export async function answerFrom(
  routes: Route[],
  path: string,
  incoming: Incoming,
  authenticate: (headers: Headers) => Caller,
  complain: (about: string) => void,
): Promise<Response | null> {
  for (const { method, path: pattern, rules, answer } of routes) {
    const params = method === incoming.method && paramsOf(pattern, path)
    if (!params) continue
    try {
      checkHeaders(incoming.headers, rules)
      const call = {
        params: record(rules.params ?? {})(params, 'path'),
        query: record(rules.query ?? {})(queryOf(incoming.url), 'query'),
        body: record(rules.body ?? {})(rules.file ? {} : bodyOf(incoming, rules), ''),
        file: incoming.body,
        size: incoming.size ?? incoming.body.length,
        headers: incoming.headers,
        origin: incoming.url.origin,
        caller: rules.bearer ? authenticate(incoming.headers) : undefined,
      }
      const body = await answer(call as Call<Rules>)
      if (body instanceof Response) return body
      return body === undefined ? new Response(null, { status: 204 }) : Response.json(body)
    } catch (error) {
      if (error instanceof Refusal) return error.toResponse()
      if (error instanceof Malformed) {
        complain(error.message)
        return new Refusal(400, error.message, { field: error.field }).toResponse()
      }
      complain(`the service itself failed: ${error instanceof Error ? error.stack : error}`)
      return new Refusal(500, 'The service failed').toResponse()
    }
  }
  return null
}
