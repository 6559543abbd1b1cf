import { madeFrom } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import { lookUp } from '#lib/look-up.ts'
import { chatTexts } from './chat-texts.ts'

/** An operation failed; the message is for the person, the cause for whoever looks into it. */
export interface ChatActionError extends Error {
  cause: string
  /** The service's word for why it refused. */
  code?: string
}

const chatActionError = (message: string, cause: string, code?: string): ChatActionError =>
  Object.assign(new Error(message), { cause, code })

const NOT_DONE = new HttpError('Not done', { status: 400, data: null })

/** Says that nothing has changed, as a refusal over HTTP does: a socket knows no statuses. */
export const notDoneError = (message: string, cause: string, code?: string) =>
  madeFrom(NOT_DONE, chatActionError(message, cause, code))

export function actionFailedError(event: string): ChatActionError {
  const text = chatTexts()('shared.connection.actionFailed')
  return notDoneError(text, `chat-v2 socket not connected (${event})`)
}

export function actionTimedOutError(event: string): ChatActionError {
  const text = chatTexts()('shared.connection.actionTimedOut')
  return chatActionError(text, `timed out waiting for ${event} ack`, 'ACK_TIMEOUT')
}

const DENIAL_MESSAGE_KEYS = {
  GROUP_TOO_SMALL: 'shared.denial.groupTooSmall',
  NAME_TOO_LONG: 'shared.denial.nameTooLong',
  MEMBER_LIMIT: 'shared.denial.memberLimit',
  ADMIN_LIMIT: 'shared.denial.adminLimit',
  CALL_FULL: 'shared.denial.callFull',
  BLOCKED: 'shared.denial.blocked',
  FORBIDDEN: 'shared.denial.forbidden',
  NOT_FOUND: 'shared.denial.notFound',
  UNAUTHORIZED: 'shared.denial.forbidden',
  ROOM_CREATION_DISABLED: 'shared.denial.forbidden',
  ROOM_NOT_FOUND: 'shared.denial.notFound',
  ROOM_PRIVATE: 'shared.denial.forbidden',
  VALIDATION: 'shared.denial.validation',
  // Why an upload was refused.
  forbidden: 'shared.denial.forbidden',
  storageFull: 'shared.denial.storageFull',
  tooLarge: 'shared.denial.fileTooLarge',
  type: 'shared.denial.fileType',
} as const

/** The key of the text that says why something was refused; null where there is nothing more to say. */
export const denialKeyOf = (code: string | undefined) => lookUp(DENIAL_MESSAGE_KEYS, code) ?? null

/** The verb phrase says what was refused, such as "add participants". */
export function denialError(
  code: string | undefined,
  message: string | undefined,
  verb: string,
): ChatActionError {
  const text = chatTexts()(denialKeyOf(code) ?? 'shared.denial.generic')
  const cause = `${code || 'NO_CODE'} on ${verb}: ${message || '(no message)'}`
  return notDoneError(text, cause, code)
}
