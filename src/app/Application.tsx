import { QueryClientContext } from '@tanstack/react-query'
import { Direction } from 'radix-ui'
import { type ReactNode, StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { isNativeShell } from '#core/config/platform.ts'
import { missingConfigKeys, runtimeConfig } from '#core/config/runtime-config.ts'
import { useTextDirection } from '#core/language/use-text-direction.ts'
import { ErrorBoundary } from '#ui/errors/ErrorBoundary.tsx'
import { showConfigError } from './config-error.ts'
import { startPageLife } from './page-life.ts'
import { Root } from './Root.tsx'
import { useBeyondSignIn } from './screens.ts'
import '#ui/global.css'

function TextDirection({ children }: { children: ReactNode }) {
  return <Direction.Provider dir={useTextDirection()}>{children}</Direction.Provider>
}

/** The read cache comes with all that reads, and the page that stands by then stays as it is. */
function ReadCache({ children }: { children: ReactNode }) {
  const client = useBeyondSignIn()?.queryClient
  return <QueryClientContext.Provider value={client}>{children}</QueryClientContext.Provider>
}

/** Starts the client, once the page and its configuration are there. */
export function boot(): void {
  const page = document.getElementById('root')
  if (!page) return
  // The shell starts also without a configuration: the back button must work, and an update may be the cure.
  if (isNativeShell()) import('./in-shell.ts').then((m) => m.startInShell()).catch(() => {})
  const missing = missingConfigKeys(runtimeConfig)
  if (missing.length > 0) {
    showConfigError(page, missing)
    return
  }
  startPageLife()
  createRoot(page).render(
    <StrictMode>
      <ReadCache>
        <TextDirection>
          <ErrorBoundary>
            <Root />
          </ErrorBoundary>
        </TextDirection>
      </ReadCache>
    </StrictMode>,
  )
}
