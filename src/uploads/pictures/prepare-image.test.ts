/*
 * Checks which file comes out of `prepareImageForUpload` when the picture was not encoded anew: a
 * JPEG without its metadata, another format with its position overwritten, or the very file that
 * was picked.
 */
import { expect, it } from 'vitest'
import { PLACE, tellingPhoto } from '../testing/telling-photo.ts'
import { prepareImageForUpload } from './prepare-image.ts'

it('sends a photo that was not made smaller under its own name, but without its place', async () => {
  const { file } = await prepareImageForUpload(tellingPhoto)
  expect([file.name, file.type]).toEqual([tellingPhoto.name, 'image/jpeg'])
  expect(await file.text()).toMatch(/pixels/)
  expect(await file.text()).not.toContain(PLACE)
})

it('takes the place out of a photo that only other devices can show', async () => {
  // The header takes 8 bytes and the directory 2 + 12 + 4, so the position directory starts at 26,
  // or `1a`. Its one value has 17 bytes at 44, or `2c`, where PLACE begins.
  const directory = '4d4d002a000000080001 88250004000000010000001a 00000000'
  const position = '0001 001c0002000000110000002c 00000000'
  const tiff = Buffer.from(`${directory}${position}`.replaceAll(' ', ''), 'hex')
  const parts = ['ftypheic', 'Exif\0\0', tiff, PLACE, 'pixels']
  const photo = new File(parts, 'street.heic', { type: 'image/heic' })
  const { file } = await prepareImageForUpload(photo)
  // The size must not change: the position is overwritten with zeros, so that offsets elsewhere in
  // the file still hold.
  expect([file.name, file.type, file.size]).toEqual([photo.name, photo.type, photo.size])
  expect(await file.text()).toMatch(/^ftypheicExif.*pixels$/s)
  expect(await file.text()).not.toContain(PLACE)
})

it('sends what is no JPEG as it was picked', async () => {
  const file = new File(['GIF89a'], 'cat.gif', { type: 'image/gif' })
  // `toBe` asks for the same object, not a copy with equal content.
  expect((await prepareImageForUpload(file)).file).toBe(file)
})
