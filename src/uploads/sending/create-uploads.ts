import { isFinalStatus } from '#core/http/failure.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { UploadStepError } from '../failures/upload-errors.ts'
import type { PreparedImage } from '../pictures/prepare-image.ts'
import { withoutPosition } from '../pictures/public-picture.ts'
import type { AttachmentsClient } from './attachments-client.ts'
import { putUploadWithProgress } from './put-with-progress.ts'
import { attachmentKindForMime, type UploadedFile } from './uploaded-file.ts'

/** What has become of a picked file so far. A repetition that gets it goes on from there. */
export interface UploadedSoFar {
  picture?: PreparedImage
  /** Files that the storage has, and that the service may not have confirmed. */
  stored: Map<File, { attachmentId: string; isConfirmed: boolean }>
}

export interface UploadOptions {
  /** What the file belongs to: a conversation, or such as "avatar:" and a user's id. */
  conversationId: string
  /** Told by the file's type when absent. */
  kind?: string
  /** What else the service must know before it takes the file. */
  initFields?: Record<string, string | boolean>
  /** Names the file's type also where the service answers with an empty set of headers. */
  alwaysTyped?: boolean
  /** Whole percent, whenever bytes have gone out; 100 once the service has confirmed the file. */
  onProgress?: (percent: number) => void
  /** All bytes have gone out. To confirm them may take the service much longer than a pause in between. */
  onSent?: () => void
  soFar?: UploadedSoFar
  signal?: AbortSignal
}

/** Where the service wants the bytes; without an address it has them already. */
interface UploadSlot {
  attachmentId: string
  uploadUrl?: string | null
  method?: string | null
  requiredHeaders?: Record<string, string> | null
}

export function createUploads(
  base: string,
  client: Pick<AttachmentsClient, 'uploadStep' | 'putUploadBytes' | 'attachUploadToMessage'>,
  prepareImage: (file: File) => Promise<PreparedImage>,
  onPictureSent?: (picture: UploadedFile, thumbnail?: File) => void,
) {
  const running = new Set<AbortController>()

  /** Keeps the page while the work runs, and ends with it whatever it has begun. */
  async function run<Result>(
    outer: AbortSignal | undefined,
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const upload = new AbortController()
    const stop = () => upload.abort()
    const release = holdPage()
    running.add(upload)
    outer?.addEventListener('abort', stop)
    if (outer?.aborted) stop()
    try {
      return await work(upload.signal)
    } finally {
      stop()
      outer?.removeEventListener('abort', stop)
      running.delete(upload)
      release()
    }
  }

  /** Returns the id under which the storage has the file. */
  async function store(
    file: File,
    mime: string,
    { conversationId, kind, initFields, alwaysTyped, onProgress }: UploadOptions,
    signal: AbortSignal,
  ): Promise<string> {
    const { name, size } = file
    const slot = await client.uploadStep<Partial<UploadSlot> | null>(
      'init',
      `${base}/init`,
      { ...initFields, conversationId, contentType: mime, size, filename: name, kind },
      signal,
    )
    if (!slot?.attachmentId) throw new UploadStepError('init', 200)
    const { attachmentId, uploadUrl } = slot
    if (uploadUrl) {
      const method = slot.method ?? 'PUT'
      const typed = { 'Content-Type': mime }
      const required = slot.requiredHeaders ?? typed
      const headers = alwaysTyped && Object.keys(required).length === 0 ? typed : required
      await (onProgress
        ? putUploadWithProgress(uploadUrl, method, headers, file, onProgress, signal)
        : client.putUploadBytes(uploadUrl, method, headers, file, signal))
    }
    return attachmentId
  }

  async function send(
    file: File,
    options: UploadOptions,
    signal: AbortSignal,
  ): Promise<UploadedFile> {
    const { kind, soFar, onProgress, onSent } = options
    const { name, size } = file
    const mime = file.type || 'application/octet-stream'
    const before = soFar?.stored.get(file)
    const attachmentId = before?.attachmentId ?? (await store(file, mime, options, signal))
    soFar?.stored.set(file, { attachmentId, isConfirmed: before?.isConfirmed ?? false })
    onSent?.()
    try {
      if (!before?.isConfirmed) {
        await client.uploadStep('complete', `${base}/complete`, { attachmentId }, signal)
      }
    } catch (error) {
      const isRefused = error instanceof UploadStepError && isFinalStatus(error.status)
      if (isRefused) soFar?.stored.delete(file)
      // What has waited for a repetition may be gone from the storage by then.
      if (isRefused && before) return send(file, options, signal)
      throw error
    }
    soFar?.stored.set(file, { attachmentId, isConfirmed: true })
    onProgress?.(100)
    return { attachmentId, kind: kind ?? attachmentKindForMime(mime), mime, size, name }
  }

  /** Uploads a file. A picture is made smaller first, and gets a thumbnail beside it. */
  function uploadAttachment(file: File, options: UploadOptions): Promise<UploadedFile> {
    const kind = options.kind ?? attachmentKindForMime(file.type)
    return run(options.signal, async (signal) => {
      if (kind !== 'image') return send(file, { ...options, kind }, signal)

      const { conversationId, soFar } = options
      const prepared = soFar?.picture ?? (await prepareImage(file))
      if (soFar) soFar.picture = prepared
      const { file: picture, thumbnail, width, height } = prepared
      const [uploaded, small] = await Promise.all([
        send(picture, { ...options, kind }, signal),
        // The picture is worth sending without it.
        thumbnail &&
          send(thumbnail, { conversationId, kind, soFar }, signal).catch(() => undefined),
      ])
      const sent = { ...uploaded, width, height, thumbnailId: small?.attachmentId }
      onPictureSent?.(sent, thumbnail)
      return sent
    })
  }

  return {
    uploadAttachment,

    /** Uploads a file byte for byte, even a picture, and nothing beside it. No kind is made up for it. */
    uploadUnchanged: (file: File, options: UploadOptions) =>
      run(options.signal, (signal) => send(file, options, signal)),

    /** Uploads a conversation's picture; the result is what the conversation keeps of it. */
    async uploadConversationAsset(
      file: File,
      conversationId: string,
      slot: 'avatar' | 'cover',
      signal?: AbortSignal,
    ): Promise<string> {
      const { attachmentId } = await run(signal, async (signal) =>
        uploadAttachment(await withoutPosition(file), { conversationId, kind: 'image', signal }),
      )
      await client.attachUploadToMessage(attachmentId, `conv-asset:${conversationId}:${slot}`)
      return `att:${attachmentId}`
    },

    /** Ends every upload: whoever began it has signed out. */
    stopUploads(): void {
      for (const upload of running) upload.abort()
    },
  }
}
