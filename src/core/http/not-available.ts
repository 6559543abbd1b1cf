import { fieldsOf } from '#lib/readers.ts'
import { HttpError } from './http-client.ts'

/** What a deployment answers for a feature that it does not offer. */
const NOT_HERE = 'NOT_ON_LAB'

export class NotAvailableHereError extends Error {
  override name = 'NotAvailableHereError'
  constructor() {
    super(NOT_HERE)
  }
}

export function isNotAvailableHere(error: unknown): boolean {
  if (error instanceof NotAvailableHereError) return true
  const response = error instanceof HttpError ? error.response : undefined
  return response?.status === 503 && fieldsOf(response.data).code === NOT_HERE
}
