import { expect, test, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import { AddressError, neighbourhoodSearch, saveAddress } from './address.ts'

const places = (names: string[]) => names.map((name) => ({ key: name, name, lat: 0, lng: 0 }))

test.each([
  ['كريم', 'کریم‌خان'],
  ['کریمخان', 'کریم‌خان'],
  [' کریم   خان ', 'کریم‌خان'],
  ['اکباتان', 'اكباتان'],
  ['vANAK', 'Vanak'],
])('"%s" finds %s', (typed, name) => {
  expect(neighbourhoodSearch(places(['کریم‌خان', 'اكباتان', 'Vanak']))(typed)).toEqual(
    places([name]),
  )
})

test('of many neighbourhoods the first thirty that match are shown', () => {
  const many = places(Array.from({ length: 45 }, (_, index) => `کوی ${index}`))
  const search = neighbourhoodSearch([...places(['ونک']), ...many])
  expect(search('کوی')).toEqual(many.slice(0, 30))
  expect(search('')).toHaveLength(30)
})

const refused = new HttpError('refused', { status: 400, data: {} })
const silence = new HttpError('no answer')
const on = { enabled: true, consentAt: null, listed: true, missing: [] }
const off = { ...on, enabled: false }

test.each([
  { setLocation: refused, ends: 'failed', after: '' },
  { setLocation: silence, lumeth: off, ends: 'failed', after: 'lumeth deleteLocation' },
  { setLocation: silence, lumeth: on, ends: 'unsure', after: 'lumeth' },
  { setLocation: silence, change: true, ends: 'unsure', after: '' },
  { setLumeth: refused, lumeth: off, ends: 'failed', after: 'setLumeth lumeth deleteLocation' },
  { setLumeth: refused, lumeth: on, ends: 'unsure', after: 'setLumeth lumeth' },
  { setLumeth: refused, change: true, ends: 'failed', after: 'setLumeth' },
  { setLumeth: silence, lumeth: on, ends: on, after: 'setLumeth lumeth' },
  {
    setLumeth: silence,
    lumeth: off,
    ends: 'failed',
    after: 'setLumeth lumeth lumeth deleteLocation',
  },
  {
    setLumeth: silence,
    lumeth: silence,
    deleteLocation: silence,
    ends: 'unsure',
    after: 'setLumeth lumeth lumeth deleteLocation',
  },
  { signsOut: true, ends: 'failed', after: '' },
])('saving an address ends with $ends after "$after" (%#)', async (scene) => {
  const calls: string[] = []
  for (const name of ['setLocation', 'setLumeth', 'lumeth', 'deleteLocation'] as const) {
    vi.spyOn(lumethApi, name).mockImplementation(async () => {
      calls.push(name)
      if (scene[name] instanceof Error) throw scene[name]
      return scene[name] as never
    })
  }
  const location = { neighbourhoodKey: 'vanak' }
  const outcome = await saveAddress(
    'child',
    location,
    scene.change ?? false,
    () => !scene.signsOut,
  ).catch((failure: unknown) =>
    failure instanceof AddressError && failure.isUnsure ? 'unsure' : 'failed',
  )
  expect([outcome, calls.slice(1).join(' ')]).toEqual([scene.ends, scene.after])
})
