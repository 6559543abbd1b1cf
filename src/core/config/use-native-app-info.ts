import { useEffect, useState } from 'react'
import { type NativeAppInfo, readNativeAppInfo } from './version.ts'

/** The installed app's version and build; null in a browser, and until the shell has answered. */
export function useNativeAppInfo(): NativeAppInfo | null {
  const [info, setInfo] = useState<NativeAppInfo | null>(null)
  useEffect(() => {
    let isWanted = true
    void readNativeAppInfo().then((answer) => isWanted && setInfo(answer))
    return () => {
      isWanted = false
    }
  }, [])
  return info
}
