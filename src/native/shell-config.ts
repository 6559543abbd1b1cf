// The files inside the Android app know no deployment. The shell therefore reads the live
// configuration before the client starts, and keeps the last good copy for starts without a network.

import { shellBridge } from '#core/config/shell-bridge.ts'
import { objectFromJson } from './json.ts'

const SHELL_CONFIG_TIMEOUT_MS = 4000
/** For whoever has nothing to start with. The page says by itself that it is not open yet. */
const FIRST_TIMEOUT_MS = 60_000
/** Such a build starts without the file, also where the address of the file leads nowhere. */
const buildHasAddresses = () =>
  typeof __BUILD_SETTINGS__ === 'object' && Boolean(__BUILD_SETTINGS__.API_BASE_URL)
const CACHE_KEY = 'quorel_shell_config_v1'

type Config = Record<string, unknown>

export type ConfigReader = (
  address: string,
  signal: AbortSignal,
  patienceMs: number,
) => Promise<{ ok: boolean; text: string }>

/**
 * Reads the flat object that a configuration file assigns, without ever running the file: it comes
 * from the network, and this page holds the bridge to the phone.
 */
function parseConfigJs(text: string): Config | null {
  // Comments go first, or a commented-out example above the real assignment would win.
  const code = text.replace(/^[^\S\n]*\/\/.*$/gm, '')
  const assignment = /window\.__QUOREL__\s*=\s*(\{[^}]*\})/.exec(code)
  if (!assignment?.[1]) return null
  return objectFromJson(
    assignment[1].replace(/([{,]\s*)([A-Za-z_]\w*)(?=\s*:)/g, '$1"$2"').replace(/,(?=\s*\}$)/, ''),
  )
}

const nativeConfigReader: ConfigReader = async (address, _signal, patienceMs) => {
  const answer = await shellBridge()?.httpGet({
    url: address,
    headers: { 'Cache-Control': 'no-store' },
    connectTimeoutMs: patienceMs,
    readTimeoutMs: patienceMs,
  })
  const { status = 0, data = '' } = answer ?? {}
  return {
    ok: status >= 200 && status < 300,
    text: typeof data === 'string' ? data : JSON.stringify(data),
  }
}

/** Puts the best configuration there is in front of the client. It never fails. */
export async function loadShellConfig(
  address: string,
  read: ConfigReader = nativeConfigReader,
): Promise<void> {
  const page = globalThis as { __QUOREL__?: Config }
  const abort = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    const cached = objectFromJson(localStorage.getItem(CACHE_KEY) ?? '')
    const patienceMs = cached || buildHasAddresses() ? SHELL_CONFIG_TIMEOUT_MS : FIRST_TIMEOUT_MS
    timer = setTimeout(() => abort.abort(), patienceMs)
    if (cached) page.__QUOREL__ = { ...cached, ...page.__QUOREL__ }
    if (!address) return

    const answer = await read(
      `${address}${address.includes('?') ? '&' : '?'}t=${Date.now()}`,
      abort.signal,
      patienceMs,
    )
    const config = answer.ok ? parseConfigJs(answer.text) : null
    if (!config) return
    page.__QUOREL__ = config
    localStorage.setItem(CACHE_KEY, JSON.stringify(config))
  } catch {
    // Without a network or storage the client starts with what the page already has.
  } finally {
    clearTimeout(timer)
  }
}
