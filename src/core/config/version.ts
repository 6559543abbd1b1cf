import { shellBridge } from './shell-bridge.ts'

let version: Promise<string> | null = null

/** The version of the installed app; in a browser, and where it can't be read, the empty text. */
export function getAppVersion(): Promise<string> {
  version ??= readVersion()
  return version
}

async function readVersion(): Promise<string> {
  try {
    return (await shellBridge()?.appInfo())?.version ?? ''
  } catch {
    return ''
  }
}
