import { expect, test } from 'vitest'
import { PLACE, tellingPhoto } from '#uploads/testing/telling-photo.ts'
import { cropSquare, cropSquarePhoto } from './crop.ts'

test.each([
  [4000, 3000, 0.5, { sx: 500, sy: 0, side: 3000 }],
  [4000, 3000, -1, { sx: 0, sy: 0, side: 3000 }],
  [3000, 4000, 7, { sx: 0, sy: 1000, side: 3000 }],
  [3000, 4001, Number.NaN, { sx: 0, sy: 501, side: 3000 }],
])('the square of %i by %i at %d', (width, height, position, square) => {
  expect(cropSquare(width, height, position)).toEqual(square)
})

test('a photo that cannot be cut is sent whole, but does not tell its place', async () => {
  const sent = await cropSquarePhoto(tellingPhoto, 0.5)
  expect(sent.name).toBe('photo.jpg')
  expect(await sent.text()).toMatch(/pixels/)
  expect(await sent.text()).not.toContain(PLACE)
})

test('a moving picture goes on moving, under a name that tells nothing', async () => {
  const file = new File(['GIF89a and frames'], 'Vali Asr 12.gif', { type: 'image/gif' })
  const sent = await cropSquarePhoto(file, 0.5)
  expect([sent.name, sent.type, await sent.text()]).toEqual([
    'photo.gif',
    'image/gif',
    'GIF89a and frames',
  ])
})
