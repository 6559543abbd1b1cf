import { expect, it } from 'vitest'
import { fileForAssistant, readAttachments } from './pending-attachments.ts'

function fileOf(name: string, type: string, size = 3): File {
  const file = new File(['abc'], name, { type, lastModified: 1 })
  return Object.defineProperty(file, 'size', { value: size })
}

const MOST = 512 * 1024 * 1024

it('takes each file once, until it was removed', () => {
  const photo = fileOf('a.png', 'image/png')
  const plan = fileOf('a.pdf', 'application/pdf')
  const { added } = readAttachments([photo, plan, photo], [], 7)
  expect(added.map(({ id, kind }) => [id, kind])).toEqual([
    ['a.png-3-1-7', 'image'],
    ['a.pdf-3-1-7', 'file'],
  ])
  expect(readAttachments([photo, plan], added.slice(1), 8).added).toMatchObject([{ file: photo }])
})

it('leaves out only the videos that are too large, and names them', () => {
  const files = [
    fileOf('fits.mp4', 'video/mp4', MOST),
    fileOf('long.mp4', 'video/mp4', MOST + 1),
    fileOf('scan.pdf', 'application/pdf', MOST + 1),
  ]
  const { added, tooLarge } = readAttachments(files, [], 0)
  expect(added.map(({ file }) => file.name)).toEqual(['fits.mp4', 'scan.pdf'])
  expect(tooLarge).toEqual(['long.mp4 (max 512MB)'])
})

it('gives the assistant the first photo or PDF', () => {
  const video = fileOf('a.mp4', 'video/mp4')
  const photos = [fileOf('a.png', 'image/png'), fileOf('b.png', 'image/png')]
  expect(fileForAssistant([video, ...photos])).toBe(photos[0])
  expect(fileForAssistant([video])).toBeUndefined()
})
