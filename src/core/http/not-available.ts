import { HttpError } from './http-client.ts'

/** What a deployment answers for a feature that it does not offer. */
const NOT_HERE = 'NOT_ON_LAB'

export class NotAvailableHereError extends Error {
  override name = 'NotAvailableHereError'
  constructor() {
    super(NOT_HERE)
  }
}

const saysNotHere = (status: number | undefined, body: unknown) =>
  status === 503 && (body as { code?: unknown } | null | undefined)?.code === NOT_HERE

export function isNotAvailableHere(error: unknown): boolean {
  if (error instanceof NotAvailableHereError) return true
  return error instanceof HttpError && saysNotHere(error.response?.status, error.response?.data)
}
