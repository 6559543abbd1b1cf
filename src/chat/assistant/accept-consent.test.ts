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
    const parts = { accept, refreshToken, isSamePerson: () => true }
    expect(await acceptFamilyBotConsent(parts)).toBe(ACCEPTED)
    expect(refreshToken).toHaveBeenCalledOnce()
  })

  it.each([
    ['there is no new token', () => Promise.reject(new Error('offline')), true],
    ['the new token is the next person’s', () => Promise.resolve('token'), false],
  ])('is not tried again when %s', async (_, refreshToken, isSame) => {
    const accept = vi.fn().mockRejectedValue(FAMILY_ONLY)
    const parts = { accept, refreshToken, isSamePerson: () => isSame }
    await expect(acceptFamilyBotConsent(parts)).rejects.toBe(FAMILY_ONLY)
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
