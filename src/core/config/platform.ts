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

export function isIos(): boolean {
  // An iPad says that it is a Mac, but no Mac has a touch screen.
  const isIpad = navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1
  return /iphone|ipad|ipod/i.test(navigator.userAgent) || isIpad
}

/** From version 13 on, Android itself confirms that something was copied. */
export function isAndroid13Plus(): boolean {
  const version = /Android (\d+)/.exec(navigator.userAgent)
  return appPlatform() === 'android' && version !== null && Number(version[1]) >= 13
}
