import type { ExternalToast } from 'sonner'
import { create } from 'zustand'
import { untilFetched } from '#core/page/next-chance.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

type Toaster = typeof import('sonner').toast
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
function tellToaster(say: (toaster: Toaster) => void): void {
  const signOutsBefore = signOuts
  void untilFetched(() => import('sonner')).then((loaded) => {
    toaster = loaded
    if (signOuts === signOutsBefore) say(loaded.toast)
  })
}

/**
 * What is shown under an id of ours. The toaster takes a moment to let go of a toast, and takes along whatever it
 * is told to show under the same id meanwhile: so each toast has one of its own.
 */
const ownIds = new Map<ExternalToast['id'], string | number>()

function shownAs(id: ExternalToast['id'], toaster: Toaster): string | number | undefined {
  const own = ownIds.get(id)
  return toaster.getToasts().some((other) => other.id === own) ? own : undefined
}

/** Beside its buttons, a long text would stand in a column. */
const ABOVE_ITS_BUTTONS = { content: '!min-w-[calc(100%-3rem)]' }
const LONG = 80

function show(kind: Kind, text: string, { id, ...options }: ExternalToast = {}): void {
  useToasts.setState({ hasAny: true })
  tellToaster((toaster) => {
    const classNames = options.action && text.length > LONG ? ABOVE_ITS_BUTTONS : undefined
    const shown = toaster[kind](text, { classNames, ...options, id: shownAs(id, toaster) })
    if (id !== undefined) ownIds.set(id, shown)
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
    const shown = shownAs(id, toaster)
    // Of one that is not shown, the toaster would let go of a toast that the pointer rests on.
    if (shown !== undefined) toaster.dismiss(shown)
    ownIds.delete(id)
  })
}
