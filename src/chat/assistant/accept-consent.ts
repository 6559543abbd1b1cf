import { type AssistantConsent, NotFamilySessionError } from '#core/account/assistant-profile.ts'
import { HttpError } from '#core/http/http-client.ts'

interface RefusalBody {
  code?: string
  correlationId?: string
}

function bodyOf(failure: unknown): RefusalBody {
  return failure instanceof HttpError ? (Object(failure.response?.data) as RefusalBody) : {}
}

interface ConsentParts {
  accept(): Promise<AssistantConsent>
  refreshToken(): Promise<unknown>
  isSamePerson(): boolean
}

/** A token from before the person became a family is refused; a new one says what they are now. */
export async function acceptFamilyBotConsent(parts: ConsentParts): Promise<AssistantConsent> {
  try {
    return await parts.accept()
  } catch (failure) {
    const isOldToken =
      failure instanceof HttpError &&
      failure.response?.status === 403 &&
      bodyOf(failure).code === 'family_only'
    if (!isOldToken) throw failure
    try {
      await parts.refreshToken()
    } catch {
      throw failure
    }
    if (!parts.isSamePerson()) throw failure
    return parts.accept()
  }
}

/** What a family can show to the support, such as "consent-500-store_down-1f3a9c02". */
export function consentFailureRef(failure: unknown): string {
  if (failure instanceof NotFamilySessionError) return 'consent-net-not_family'
  const status = failure instanceof HttpError ? failure.response?.status : undefined
  const { code, correlationId } = bodyOf(failure)
  return ['consent', status ?? 'net', code, correlationId?.slice(0, 8)].filter(Boolean).join('-')
}
