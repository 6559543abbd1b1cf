import { expect, it } from 'vitest'
import { PLACE, tellingPhoto } from '../testing/telling-photo.ts'
import { prepareImageForUpload } from './prepare-image.ts'

it('sends a photo that was not made smaller under its own name, but without its place', async () => {
  const { file } = await prepareImageForUpload(tellingPhoto)
  expect([file.name, file.type]).toEqual([tellingPhoto.name, 'image/jpeg'])
  expect(await file.text()).toMatch(/pixels/)
  expect(await file.text()).not.toContain(PLACE)
})

it('sends what is no JPEG as it was picked', async () => {
  const file = new File(['GIF89a'], 'cat.gif', { type: 'image/gif' })
  expect((await prepareImageForUpload(file)).file).toBe(file)
})
