import type { ExternalToast } from 'sonner'
import { create } from 'zustand'
import { untilFetched } from '#core/page/next-chance.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

type Kind = 'info' | 'success' | 'warning' | 'error'

let toaster: typeof import('sonner') | undefined
let signOuts = 0

// Toasts quote messages, and stay for as long as their tab is hidden: the next person would read them.
onSignOut('stores', () => {
  signOuts++
  toaster?.toast.dismiss()
})

/** Whether anything was said yet. The toaster is no part of the first load, and shows it once it stands. */
export const useToasts = create(() => ({ hasAny: false }))

/** Calls the toaster once it stands, in the order in which it was asked, unless the person has signed out. */
function tellToaster(say: (toaster: typeof import('sonner').toast) => void): void {
  const signOutsBefore = signOuts
  void untilFetched(() => import('sonner')).then((loaded) => {
    toaster = loaded
    if (signOuts === signOutsBefore) say(loaded.toast)
  })
}

/**
 * The newest toast of each subject. The toaster takes a moment to let go of one, and takes along whatever it is
 * told to show under the same id meanwhile.
 */
const newest = new Map<ExternalToast['id'], string | number>()

/** Beside its buttons, a long text would stand in a column. */
const ABOVE_ITS_BUTTONS = { content: '!min-w-[calc(100%-3rem)]' }
const LONG = 80

function show(kind: Kind, text: string, { id, ...options }: ExternalToast = {}): void {
  useToasts.setState({ hasAny: true })
  if (id !== undefined) toast.dismiss(id)
  tellToaster((toaster) => {
    const classNames = options.action && text.length > LONG ? ABOVE_ITS_BUTTONS : undefined
    const shown = toaster[kind](text, { classNames, ...options })
    if (id !== undefined) newest.set(id, shown)
  })
}

export function toast(text: string, options?: ExternalToast): void {
  show('info', text, options)
}

toast.success = (text: string, options?: ExternalToast) => show('success', text, options)
toast.warning = (text: string, options?: ExternalToast) => show('warning', text, options)
toast.error = (text: string, options?: ExternalToast) => show('error', text, options)
/** Takes away what was said under this id. */
toast.dismiss = (id: string | number) => {
  if (!useToasts.getState().hasAny) return
  tellToaster((toaster) => {
    const shown = newest.get(id)
    newest.delete(id)
    // Of one that is not shown, the toaster would let go of a toast that the pointer rests on.
    if (toaster.getToasts().some((other) => other.id === shown)) toaster.dismiss(shown)
  })
}
