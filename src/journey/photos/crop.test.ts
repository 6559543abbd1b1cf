import { expect, test } from 'vitest'
import { cropSquare, cropSquarePhoto, jpegName } from './crop.ts'

test.each([
  [4000, 3000, 0.5, { sx: 500, sy: 0, side: 3000 }],
  [4000, 3000, -1, { sx: 0, sy: 0, side: 3000 }],
  [3000, 4000, 7, { sx: 0, sy: 1000, side: 3000 }],
  [3000, 4001, Number.NaN, { sx: 0, sy: 501, side: 3000 }],
])('the square of %i by %i at %d', (width, height, position, square) => {
  expect(cropSquare(width, height, position)).toEqual(square)
})

test.each([
  ['park.day.HEIC', 'park.day.jpg'],
  ['a.b/c', 'a.b/c.jpg'],
  ['.png', 'photo.jpg'],
])('%s is sent as %s', (name, sent) => {
  expect(jpegName(name)).toBe(sent)
})

test('a picture that cannot be decoded is sent as it is', async () => {
  const file = new File(['?'], 'broken.png', { type: 'image/png' })
  expect(await cropSquarePhoto(file, 0.5)).toBe(file)
})
