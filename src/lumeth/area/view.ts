import type { HostProfile, LumethOptIn } from '../api/records.ts'

/** A view that stands in the address, so that back, a reload and a link lead to it. */
export type LinkedView =
  | { name: 'list' | 'connections' | 'hostForm' | 'windows' }
  | { name: 'shared'; personId: string; parentName: string | null }
  | { name: 'hostPage'; uid: string }
  | { name: 'careRequest'; uid: string; host: HostProfile | null }
  | { name: 'window'; windowId: string }

export type LumethView =
  | LinkedView
  /** `isUnlisted`: the service has just refused the list, so it is no use to go back there. */
  | { name: 'checking'; isUnlisted?: boolean }
  | { name: 'intro' }
  | { name: 'address'; change: boolean }
  | { name: 'missing'; optIn: LumethOptIn }

/** Care that was agreed on, and paid for, goes on when a child no longer takes part. */
export const isAboutWindows = ({ name }: LumethView) => name === 'windows' || name === 'window'

/** What a view shows; a name or a record that it carries along makes it no other view. */
export function lumethViewKey(view: LumethView): string {
  if ('windowId' in view) return `${view.name}:${view.windowId}`
  if ('personId' in view) return `${view.name}:${view.personId}`
  return 'uid' in view ? `${view.name}:${view.uid}` : view.name
}

export function lumethViewFromParams(params: URLSearchParams): LinkedView {
  const [view, uid, personId, windowId] = ['view', 'uid', 'person', 'window'].map((name) =>
    params.get(name),
  )
  if (view === 'requests') return { name: 'connections' }
  if (view === 'window' && windowId) return { name: 'window', windowId }
  if (view === 'window' || view === 'windows') return { name: 'windows' }
  if (view === 'hostForm') return { name: 'hostForm' }
  if (view === 'host' && uid) return { name: 'hostPage', uid }
  if (view === 'careRequest' && uid) return { name: 'careRequest', uid, host: null }
  if (view === 'shared' && personId) return { name: 'shared', personId, parentName: null }
  return { name: 'list' }
}

/** Null for the steps of opting in, which no link leads to. */
export function lumethParamsFromView(view: LumethView): Record<string, string> | null {
  const area = 'lumeth'
  switch (view.name) {
    case 'list':
      return { area }
    case 'connections':
      return { area, view: 'requests' }
    case 'hostForm':
    case 'windows':
      return { area, view: view.name }
    case 'shared':
      return { area, view: 'shared', person: view.personId }
    case 'hostPage':
      return { area, view: 'host', uid: view.uid }
    case 'careRequest':
      return { area, view: 'careRequest', uid: view.uid }
    case 'window':
      return { area, view: 'window', window: view.windowId }
    default:
      return null
  }
}
