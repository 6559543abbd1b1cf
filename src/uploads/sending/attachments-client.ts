import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import { type HttpClient, HttpError } from '#core/http/http-client.ts'
import { isNotAvailableHere, NotAvailableHereError } from '#core/http/not-available.ts'
import { isTransientAuthError } from '#core/session/auth-errors.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { toUploadStepError, type UploadStep, UploadStepError } from '../failures/upload-errors.ts'

/** To confirm a large video, the service may have to read it first. */
export const STEP_TIMEOUT_MS = 120_000

/** The service refused something about a file that it holds, or did not answer. */
export class AttachmentError extends Error {
  override name = 'AttachmentError'
  readonly status: number | null
  readonly isFinal: boolean

  constructor(what: string, status: number | null) {
    super(`${what} failed (${status ?? 'network'})`)
    this.status = status
    this.isFinal = isFinalStatus(status)
  }
}

/** An address that works without a token, until it expires. */
export interface SignedAddress {
  url: string
  expiresAt?: string
}

function stepFailure(step: UploadStep, error: unknown): unknown {
  if (isNotAvailableHere(error)) return new NotAvailableHereError()
  if (error instanceof HttpError) return toUploadStepError(step, error)
  // The token was refused, and could not be renewed: for want of a network, for now, or for good.
  if (error instanceof TypeError) return new UploadStepError(step, null)
  return new UploadStepError(step, isTransientAuthError(error) ? 503 : 401)
}

/** The attachments service, and the storage whose signed addresses it hands out. */
export function createAttachmentsClient(
  base: string,
  http: HttpClient,
  fetch: typeof globalThis.fetch,
) {
  const addressOf = (attachmentId: string, what: string) =>
    `${base}/${pathSegment(attachmentId)}/${what}`

  async function about<Answer>(what: string, call: Promise<{ data: Answer }>): Promise<Answer> {
    try {
      return (await call).data
    } catch (error) {
      if (!(error instanceof HttpError)) throw error
      throw new AttachmentError(what, statusOf(error))
    }
  }

  return {
    /** One step of an upload; other services that hold files speak the same way. */
    async uploadStep<Answer>(
      step: UploadStep,
      address: string,
      body: unknown,
      signal?: AbortSignal,
    ): Promise<Answer> {
      try {
        const options = { signal, timeoutMs: STEP_TIMEOUT_MS }
        return (await http.post<Answer>(address, body, options)).data
      } catch (error) {
        throw stepFailure(step, error)
      }
    },

    async putUploadBytes(
      address: string,
      method: string,
      headers: Record<string, string>,
      file: Blob,
      signal?: AbortSignal,
    ): Promise<void> {
      let response: Response
      try {
        // A slice has no type: the browser would add it as a header that was not signed.
        response = await fetch(address, { method, headers, body: file.slice(), signal })
      } catch {
        throw new UploadStepError('put', null)
      }
      if (!response.ok) throw new UploadStepError('put', response.status)
    },

    /** Lets those who read the message read the file. */
    async attachUploadToMessage(attachmentId: string, messageId: string): Promise<void> {
      await about('attach', http.post(addressOf(attachmentId, 'attach'), { messageId }))
    },

    async requestDownloadUrl(attachmentId: string): Promise<SignedAddress> {
      const call = http.get<SignedAddress | null>(addressOf(attachmentId, 'download-url'))
      const address = await about('download-url', call)
      if (!address?.url) throw new AttachmentError('download-url', 200)
      return address
    },
  }
}

export type AttachmentsClient = ReturnType<typeof createAttachmentsClient>
