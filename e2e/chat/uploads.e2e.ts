import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { build } from 'vite'
import { MARYAM } from '../../services/testing/people.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'

/** What is drawn on a canvas can only be tested in a browser, and long before a screen asks for it. */
const MODULES = {
  session: 'src/core/session/page-session.ts',
  uploads: 'src/uploads/page-uploads.ts',
  avatar: 'src/account/avatar/upload-avatar.ts',
}

let folder: string

test.beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'quorel-uploads-'))
  await build({
    logLevel: 'warn',
    publicDir: false,
    build: {
      outDir: folder,
      emptyOutDir: true,
      rolldownOptions: {
        input: MODULES,
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: '[name].js', chunkFileNames: '[name].js' },
      },
    },
  })
})

test.afterAll(() => rm(folder, { recursive: true }))

test.beforeEach(async ({ page, lab }) => {
  await page.route('**/modules/*', async (route) => {
    const body = await readFile(join(folder, basename(route.request().url())))
    await route.fulfill({ contentType: 'text/javascript', body })
  })
  await signedIn(page, lab, MARYAM)
  // A document that the server itself sent: only from such may a page call services on this machine.
  await page.goto('/config.js')
  await page.addScriptTag({ url: '/config.js' })
  await page.evaluate(async () => {
    const load = (name: string) => import(`/modules/${name}.js`)
    await (await load('session')).session.checkAuth()
    const { uploadAttachment, getAttachmentDownloadUrl } = await load('uploads')
    const { uploadAvatar } = await load('avatar')

    /** Left half red, right half clear; noise makes the file large. */
    async function draw(width: number, height: number, type: string, noise = false) {
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      const context = canvas.getContext('2d') as CanvasRenderingContext2D
      context.fillStyle = 'red'
      context.fillRect(0, 0, width / 2, height)
      for (let x = 0; noise && x < width / 2; x += 2) {
        for (let y = 0; y < height; y += 2) {
          context.fillStyle = `rgb(${200 + ((x * y) % 56)} ${(x * 7 + y * 3) % 50} 0)`
          context.fillRect(x, y, 2, 2)
        }
      }
      const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type))
      return new File([blob as Blob], `holiday.${type.split('/')[1]}`, { type })
    }

    /** The stored picture's size, and the colour of its right edge. */
    async function look(attachmentId: string) {
      const response = await fetch(await getAttachmentDownloadUrl(attachmentId))
      const picture = await createImageBitmap(await response.blob())
      const { width, height } = picture
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      const context = canvas.getContext('2d') as CanvasRenderingContext2D
      context.drawImage(picture, 0, 0)
      const edge = [...context.getImageData(width - 2, height / 2, 1, 1).data].join()
      return { type: response.headers.get('content-type'), size: `${width}x${height}`, edge }
    }

    Object.assign(window, { uploadAttachment, uploadAvatar, draw, look })
  })
})

declare const uploadAttachment: (file: File, options: object) => Promise<Record<string, string>>
declare const uploadAvatar: (token: string | null, uid: string, file: File) => Promise<unknown>
declare const draw: (width: number, height: number, type: string, noise?: boolean) => Promise<File>
declare const look: (id?: string) => Promise<{ type: string; size: string; edge: string }>

const CLEAR = '0,0,0,0'
const WHITE = '255,255,255,255'

test('a large picture travels small, with a thumbnail and its progress', async ({ page }) => {
  const sent = await page.evaluate(async () => {
    const progress: number[] = []
    const file = await uploadAttachment(await draw(3000, 2000, 'image/png', true), {
      conversationId: 'c1',
      onProgress: (percent: number) => progress.push(percent),
    })
    return {
      file,
      last: progress.slice(-2),
      picture: await look(file.attachmentId),
      thumbnail: await look(file.thumbnailId),
    }
  })
  expect(sent.file).toMatchObject({ name: 'holiday.webp', width: 1600, height: 1067 })
  expect(sent.last).toEqual([99, 100])
  expect(sent.picture).toEqual({ type: 'image/webp', size: '1600x1067', edge: CLEAR })
  expect(sent.thumbnail).toEqual({ type: 'image/webp', size: '480x320', edge: CLEAR })
})

test('where WebP cannot be encoded, what was clear turns white', async ({ page }) => {
  await page.evaluate(() => {
    HTMLCanvasElement.prototype.toDataURL = () => 'data:image/png;base64,'
  })
  const { file, thumbnail } = await page.evaluate(async () => {
    const file = await uploadAttachment(await draw(1000, 800, 'image/png'), {
      conversationId: 'c1',
    })
    return { file, thumbnail: await look(file.thumbnailId) }
  })
  expect(file).toMatchObject({ name: 'holiday.png', width: 1000, height: 800 })
  expect(thumbnail).toEqual({ type: 'image/jpeg', size: '480x384', edge: WHITE })
})

test('pictures that move, and files that are none, go as they were picked', async ({ page }) => {
  const sent = await page.evaluate(async () => {
    const still = new Uint8Array(await (await draw(600, 600, 'image/png')).arrayBuffer())
    // Right after the header, which ends at byte 33, a PNG says that it is animated.
    const animation = [
      0,
      0,
      0,
      8,
      ...new TextEncoder().encode('acTL'),
      0,
      0,
      0,
      1,
      0,
      0,
      0,
      0,
      0,
      0,
      0,
      0,
    ]
    const moving = [still.slice(0, 33), new Uint8Array(animation), still.slice(33)]
    const files = [new File(moving, 'wave.png', { type: 'image/png' })]
    files.push(new File(['no picture'], 'broken.jpg', { type: 'image/jpeg' }))
    return Promise.all(files.map((file) => uploadAttachment(file, { conversationId: 'c1' })))
  })
  expect(sent.map(({ name, width, thumbnailId }) => [name, width, thumbnailId])).toEqual([
    ['wave.png', undefined, undefined],
    ['broken.jpg', undefined, undefined],
  ])
})

test('a photo that was taken upright arrives upright', async ({ page }) => {
  const sent = await page.evaluate(async () => {
    const lying = new Uint8Array(await (await draw(1000, 600, 'image/jpeg')).arrayBuffer())
    // Cameras store pictures as the sensor lies, and say in a tag (here 6) how to turn them.
    const tag = [0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0]
    const directory = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, ...tag, 0, 0, 0, 0]
    const exif = [0xff, 0xe1, 0, 34, ...new TextEncoder().encode('Exif\0\0'), ...directory]
    const parts = [lying.slice(0, 2), new Uint8Array(exif), lying.slice(2)]
    const file = new File(parts, 'tree.jpg', { type: 'image/jpeg' })
    const { thumbnailId, width, height } = await uploadAttachment(file, { conversationId: 'c1' })
    return { size: `${width}x${height}`, thumbnail: (await look(thumbnailId)).size }
  })
  expect(sent).toEqual({ size: '600x1000', thumbnail: '288x480' })
})

test('a profile photo is the middle of the picture, and is stored on the account', async ({
  page,
  lab,
}) => {
  const { uid } = lab.driver.person(MARYAM)
  // The session is renewed on the way: the account must hear of the new token.
  lab.driver.expireAccessTokens()
  for (const [width, height, size] of [
    [2000, 1000, '512x512'],
    [300, 400, '300x300'],
  ] as const) {
    await page.evaluate(
      async ([uid, width, height]) => {
        const token = localStorage.getItem('quorel_token')
        await uploadAvatar(token, uid, await draw(width, height, 'image/png'))
      },
      [uid, width, height] as const,
    )
    const id = lab.driver.person(MARYAM).avatarUrl?.replace('att:', '') ?? ''
    expect(await page.evaluate((id) => look(id), id)).toEqual({
      type: 'image/jpeg',
      size,
      edge: WHITE,
    })
  }
})
