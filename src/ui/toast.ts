import type { ExternalToast } from 'sonner'
import { untilFetched } from '#core/page/next-chance.ts'

type Kind = 'info' | 'success' | 'warning' | 'error'

/** The toaster is no part of the first load. What is said before it stands is shown once it does. */
function show(kind: Kind, text: string, options?: ExternalToast): void {
  void untilFetched(() => import('sonner')).then(({ toast }) => toast[kind](text, options))
}

export function toast(text: string, options?: ExternalToast): void {
  show('info', text, options)
}

toast.success = (text: string, options?: ExternalToast) => show('success', text, options)
toast.warning = (text: string, options?: ExternalToast) => show('warning', text, options)
toast.error = (text: string, options?: ExternalToast) => show('error', text, options)
