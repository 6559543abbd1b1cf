import { toast } from '#ui/toast.ts'
import { liveTexts } from '../texts.ts'

const TOAST_MS = 5000
const MOBILE = /android|webos|iphone|ipad|ipod|blackberry|iemobile|opera mini/i

class ScreenShareUnsupportedError extends Error {}

export function canShareScreen(): boolean {
  return Boolean(navigator.mediaDevices?.getDisplayMedia) && !MOBILE.test(navigator.userAgent)
}

export function getScreenShareSupport(): {
  supported: boolean
  message: string
  isMobile: boolean
} {
  const t = liveTexts()
  const agent = navigator.userAgent.toLowerCase()
  const isIos = /iphone|ipad|ipod/.test(agent)
  const no = (message: string, isMobile: boolean) => ({ supported: false, message, isMobile })
  if (agent.includes('safari') && !agent.includes('chrome')) {
    return no(t('live.screen.notOnSafari'), isIos)
  }
  if (agent.includes('android')) return no(t('live.screen.notOnAndroid'), true)
  if (isIos) return no(t('live.screen.notOnIos'), true)
  if (!canShareScreen()) return no(t('live.screen.notInThisBrowser'), false)
  return { supported: true, message: t('live.screen.supported'), isMobile: false }
}

export async function startScreenCapture(
  options?: DisplayMediaStreamOptions,
): Promise<MediaStream> {
  const t = liveTexts()
  if (!canShareScreen()) throw new ScreenShareUnsupportedError(t('live.screen.notOffered'))
  try {
    return await navigator.mediaDevices.getDisplayMedia({ video: true, audio: false, ...options })
  } catch (error) {
    const { name } = Object(error) as Error
    if (name === 'NotAllowedError') throw new Error(t('live.screen.denied'))
    if (name === 'AbortError') throw new Error(t('live.screen.cancelled'))
    if (name !== 'NotSupportedError') throw new Error(t('live.screen.unsent'))
    throw new ScreenShareUnsupportedError(t('live.screen.unsupported'))
  }
}

function showScreenSharingUnsupportedToast(): void {
  const description = getScreenShareSupport().message
  toast.error(liveTexts()('live.screen.unavailable'), { description, duration: TOAST_MS })
}

export function showScreenShareFailure(error: unknown): void {
  if (error instanceof ScreenShareUnsupportedError) {
    showScreenSharingUnsupportedToast()
    return
  }
  const { message: description } = Object(error) as Error
  toast.error(liveTexts()('live.screen.failed'), { description, duration: TOAST_MS })
}
