import { shellBridge } from './shell-bridge.ts'

function appPlatform(): 'android' | 'web' {
  try {
    return shellBridge()?.platform() === 'android' ? 'android' : 'web'
  } catch {
    return 'web'
  }
}

export function isNativeShell(): boolean {
  return appPlatform() !== 'web'
}

/** From version 13 on, Android itself confirms that something was copied. */
export function isAndroid13Plus(): boolean {
  const version = /Android (\d+)/.exec(navigator.userAgent)
  return appPlatform() === 'android' && version !== null && Number(version[1]) >= 13
}
