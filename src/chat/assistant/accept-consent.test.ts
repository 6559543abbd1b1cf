import { describe, expect, it, vi } from 'vitest'
import { NotFamilySessionError } from '#core/account/assistant-profile.ts'
import { HttpError } from '#core/http/http-client.ts'
import { acceptFamilyBotConsent, consentFailureRef } from './accept-consent.ts'

const refusal = (status: number, data: unknown) => new HttpError('refused', { status, data })
const FAMILY_ONLY = refusal(403, { code: 'family_only' })
const ACCEPTED = { status: 'ACCEPTED' }

describe('accepting', () => {
  it('is tried again with a new token when the old one is not yet a family’s', async () => {
    const accept = vi.fn().mockRejectedValueOnce(FAMILY_ONLY).mockResolvedValueOnce(ACCEPTED)
    const refreshToken = vi.fn().mockResolvedValue('token')
    expect(await acceptFamilyBotConsent({ accept, refreshToken })).toBe(ACCEPTED)
    expect(refreshToken).toHaveBeenCalledOnce()
  })

  it('tells of the refusal when there is no new token', async () => {
    const accept = vi.fn().mockRejectedValue(FAMILY_ONLY)
    const refreshToken = vi.fn().mockRejectedValue(new Error('offline'))
    await expect(acceptFamilyBotConsent({ accept, refreshToken })).rejects.toBe(FAMILY_ONLY)
    expect(accept).toHaveBeenCalledOnce()
  })
})

it.each([
  [
    refusal(500, { code: 'store_down', correlationId: '1f3a9c02de' }),
    'consent-500-store_down-1f3a9c02',
  ],
  [refusal(502, '<html>'), 'consent-502'],
  [new HttpError('no answer'), 'consent-net'],
  [new NotFamilySessionError(), 'consent-net-not_family'],
])('%s has the reference %s', (failure, reference) => {
  expect(consentFailureRef(failure)).toBe(reference)
})
