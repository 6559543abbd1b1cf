import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { useIsLowScreen } from './use-is-narrow-screen.ts'

interface ScreenFooters {
  /** Where the footer on top is drawn. */
  slot: HTMLElement | null
  setSlot(slot: HTMLElement | null): void
  topId: string | undefined
  /** Puts a footer on top; the result takes it away. */
  add(id: string): () => void
}

const ScreenFootersContext = createContext<ScreenFooters | null>(null)

/** Gives the screens inside one place for their footers; the newest one is shown. */
export function ScreenFooterProvider({ children }: { children: ReactNode }) {
  const [slot, setSlot] = useState<HTMLElement | null>(null)
  const [ids, setIds] = useState<readonly string[]>([])
  const add = useCallback((id: string) => {
    setIds((before) => [...before, id])
    return () => setIds((before) => before.filter((other) => other !== id))
  }, [])
  const topId = ids[ids.length - 1]
  const footers = useMemo(() => ({ slot, setSlot, topId, add }), [slot, topId, add])
  return <ScreenFootersContext value={footers}>{children}</ScreenFootersContext>
}

/** Marks where the footers of the screens appear. */
export function ScreenFooterSlot() {
  return <div ref={useContext(ScreenFootersContext)?.setSlot} className="contents" />
}

interface ScreenFooterProps {
  /** The page around it has gutters and room at its end, which the footer makes up for where it is drawn there. */
  isPadded?: boolean
  children: ReactNode
}

/** A screen's footer, drawn where its layout wants it. With little height it ends the page, and scrolls with it. */
export function ScreenFooter({ isPadded, children }: ScreenFooterProps) {
  const footers = useContext(ScreenFootersContext)
  const add = footers?.add
  const addPinnedFooter = useShellStore((store) => store.addPinnedFooter)
  const id = useId()
  const isLow = useIsLowScreen()
  useLayoutEffect(() => {
    const remove = add?.(id)
    const unpin = addPinnedFooter()
    return () => {
      remove?.()
      unpin()
    }
  }, [add, addPinnedFooter, id])

  if (!footers || isLow) {
    const reach = isPadded ? '-mx-gutter -mb-10' : ''
    return <div className={`sticky bottom-0 z-bar low:static ${reach}`}>{children}</div>
  }
  if (!footers.slot || footers.topId !== id) return null
  return createPortal(children, footers.slot)
}
