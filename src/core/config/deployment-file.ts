import { deviceStorage, readStoredRecord } from '../page/storage.ts'

type Values = Readonly<Record<string, unknown>>

const LAST_FILE_KEY = 'quorel_last_config_v1'

/** What `/config.js` has set, unless it was lost on its way. */
const arrivedFile = () => (globalThis as { __QUOREL__?: Values }).__QUOREL__

/** The service worker keeps no configuration: the last one that came stands in for a lost one. */
const lastFile = () => readStoredRecord(deviceStorage, LAST_FILE_KEY)

export const deploymentFile = (): Values => arrivedFile() ?? lastFile() ?? {}

/** One without addresses may be a slip of the deployment's, and never replaces one that has them. */
export function keepDeploymentFile(): void {
  const file = arrivedFile()
  if (!file || (lastFile()?.apiBaseUrl && !file.apiBaseUrl)) return
  deviceStorage.write(LAST_FILE_KEY, JSON.stringify(file))
}

/**
 * On a slow line the service worker gives up on `/config.js` after seconds, but it leaves this address alone. The
 * page waits only where it has nothing to start with; else what comes is for the next start.
 */
export async function findDeploymentFile(): Promise<void> {
  if (arrivedFile()) return
  const arrival = new Promise((settle) => {
    const script = document.createElement('script')
    script.src = '/config.js?again'
    script.onload = settle
    script.onerror = settle
    document.head.append(script)
  }).then(keepDeploymentFile)
  if (!lastFile()) await arrival
}
