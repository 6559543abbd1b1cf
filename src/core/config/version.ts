import { type ShellBridge, shellBridge } from './shell-bridge.ts'

export type NativeAppInfo = Awaited<ReturnType<ShellBridge['appInfo']>>

let version: Promise<string> | null = null

/** The version of the installed app; in a browser, and where it can't be read, the empty text. */
export function getAppVersion(): Promise<string> {
  version ??= readNativeAppInfo().then((info) => info?.version ?? '')
  return version
}

export async function readNativeAppInfo(): Promise<NativeAppInfo | null> {
  try {
    return (await shellBridge()?.appInfo()) ?? null
  } catch {
    return null
  }
}
