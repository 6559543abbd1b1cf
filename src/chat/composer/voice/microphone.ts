import { deviceStorage } from '#core/page/storage.ts'

const EXPLAINED_KEY = 'quorel_mic_explained'
/** Plenty for a voice, and small enough for a slow network. */
const BITS_PER_SECOND = 32_000

/** The device's recorder, as far as voice notes use it. */
export type SoundRecorder = Pick<
  MediaRecorder,
  'state' | 'start' | 'stop' | 'ondataavailable' | 'onstop' | 'onerror'
>

export interface Microphone {
  canRecord(mimeType: string): boolean
  /** Whether the browser's question would come without a word from us. */
  needsExplaining(): Promise<boolean>
  rememberExplained(): void
  open(): Promise<MediaStream>
  record(stream: MediaStream, mimeType: string): SoundRecorder
}

export const pageMicrophone: Microphone = {
  canRecord(mimeType) {
    try {
      return MediaRecorder.isTypeSupported(mimeType)
    } catch {
      return false
    }
  },

  async needsExplaining() {
    if (deviceStorage.read(EXPLAINED_KEY) === '1') return false
    try {
      const { state } = await navigator.permissions.query({ name: 'microphone' as PermissionName })
      return state === 'prompt'
    } catch {
      // Some browsers do not tell what they would do.
      return true
    }
  },

  rememberExplained: () => void deviceStorage.write(EXPLAINED_KEY, '1'),
  open: async () => await navigator.mediaDevices.getUserMedia({ audio: true }),
  record: (stream, mimeType) =>
    new MediaRecorder(stream, { mimeType, audioBitsPerSecond: BITS_PER_SECOND }),
}
