import { authBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpAnswer, HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf, listOf } from '#lib/readers.ts'
import { cutToLetters } from '#lib/text-lines.ts'
import { normaliseCareCode } from '../code.ts'
import { CareError, toCareError } from './errors.ts'
import {
  CARE_BRANCHES_MAX,
  CARE_CHILD_NAME_MAX,
  CARE_LABEL_MAX,
  type CareAccess,
  type CareChild,
  normaliseConnection,
  normaliseInvite,
  normaliseOffer,
  normalisePreview,
} from './records.ts'

type Normalise<Result> = (raw: unknown) => Result | null

async function call<Result>(
  request: () => Promise<HttpAnswer<unknown>>,
  normalise: Normalise<Result>,
): Promise<Result> {
  try {
    const result = normalise((await request()).data)
    if (result === null) throw new CareError('UNKNOWN')
    return result
  } catch (failure) {
    throw toCareError(failure)
  }
}

/** An answer without its list is a failure: read as empty, it would say that nobody has access. */
const listIn =
  <Item>(name: string, normalise: Normalise<Item>): Normalise<Item[]> =>
  (raw) => {
    const list = fieldsOf(raw)[name]
    return Array.isArray(list) ? listOf(list, normalise) : null
  }

const sentCode = (code: string) => ({ code: normaliseCareCode(code) })

const sentOffer = (child: CareChild, { level, branches, label }: CareAccess) => ({
  childRef: child.childRef,
  childDisplayName: cutToLetters(child.displayName, CARE_CHILD_NAME_MAX),
  level,
  branches: branches.slice(0, CARE_BRANCHES_MAX),
  label: cutToLetters(label ?? '', CARE_LABEL_MAX) || undefined,
})

/** The calls that families and practitioners share, each side under an address of its own. */
function sideAt(base: string, http: HttpClient) {
  const invites = `${base}/care-invites`
  const connections = `${base}/care-connections`
  return {
    send: <Result>(path: string, body: object | undefined, normalise: Normalise<Result>) =>
      call(() => http.post(invites + path, body), normalise),

    openInvites: () =>
      call(
        () => http.get(invites, { params: { status: 'open' } }),
        listIn('invites', normaliseInvite),
      ),

    cancel: (inviteId: string): Promise<void> =>
      call(
        () => http.post(`${invites}/${pathSegment(inviteId)}/cancel`),
        () => undefined,
      ),

    connections: (status: 'all' | 'active' | 'ended', childRef?: string) =>
      call(
        () => http.get(connections, { params: { status, childRef } }),
        listIn('connections', normaliseConnection),
      ),

    end: (connectionId: string, how: 'revoke' | 'leave') =>
      call(
        () => http.post(`${connections}/${pathSegment(connectionId)}/${how}`),
        normaliseConnection,
      ),
  }
}

export function createFamilyCareClient(base: string, http: HttpClient) {
  const { send, openInvites, cancel, connections, end } = sideAt(`${base}/family`, http)
  return {
    issue: (child: CareChild, access: CareAccess) =>
      send('', sentOffer(child, access), normaliseInvite),
    openInvites,
    cancel,
    preview: (code: string) => send('/preview', sentCode(code), normalisePreview),
    accept: (code: string, child: CareChild, access: CareAccess) =>
      send('/accept', { ...sentCode(code), ...sentOffer(child, access) }, normaliseConnection),
    /** All connections, also those that have ended. */
    connections: (childRef?: string) => connections('all', childRef),
    revoke: (connectionId: string) => end(connectionId, 'revoke'),
  }
}

export function createPractitionerCareClient(base: string, http: HttpClient) {
  const { send, openInvites, cancel, connections, end } = sideAt(`${base}/practitioner`, http)
  return {
    issue: () => send('', undefined, normaliseInvite),
    openInvites,
    cancel,
    preview: (code: string) => send('/preview', sentCode(code), normaliseOffer),
    redeem: (code: string) => send('/redeem', sentCode(code), normaliseConnection),
    activeConnections: () => connections('active'),
    endedConnections: () => connections('ended'),
    leave: (connectionId: string) => end(connectionId, 'leave'),
  }
}

export const familyCareApi = createFamilyCareClient(authBaseUrl, apiClient)
export const practitionerCareApi = createPractitionerCareClient(authBaseUrl, apiClient)
