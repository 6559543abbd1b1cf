import { Dialog } from 'radix-ui'
import {
  type ComponentProps,
  useContext,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { topOverlayCloser } from '#core/navigation/back-stack.ts'
import { mergeClassNames } from '../class-names.ts'
import { useDragToClose } from './drag-to-close.ts'
import { focusTrail, keepFocusTrail, overlayAround, returnFocus } from './focus-return.ts'
import { MARKED_SELECTOR } from './focus-trap.ts'
import { useKeyboard } from './keyboard.ts'
import { type Edge, OverlaySchemeContext, useOverlay } from './overlay-context.ts'
import { usePanelReplacement } from './replacement.ts'
import { isOnToastClose } from './toast-press.ts'
import { useOverlayCloser } from './use-overlay-closer.ts'
import './overlays.css'

export interface OverlayPanelProps extends ComponentProps<typeof Dialog.Content> {
  /** Where the panel slides in from; without one it appears in the middle. */
  edge?: Edge
  canDrag?: boolean
}

/** What has the focus first. Null leaves the choice to the toolkit, which takes the first control. */
function firstFocus(panel: HTMLElement): HTMLElement | null {
  const marked = panel.querySelector<HTMLElement>(MARKED_SELECTOR)
  // On a phone the first control may be a field, and its keyboard would cover what is to be read.
  return marked ?? (matchMedia('(pointer: coarse)').matches ? panel : null)
}

/** The toolkit selects the words of a field that it gives the focus to: the next key would replace them. */
function putCaretLast(): void {
  const field = document.activeElement as Partial<HTMLTextAreaElement> | null
  if (field?.selectionEnd) field.selectionStart = field.selectionEnd
}

/** The panel of every sheet, dialog and drawer. */
export function OverlayPanel({
  ref,
  edge,
  canDrag = false,
  className,
  style,
  children,
  onEscapeKeyDown,
  onInteractOutside,
  onOpenAutoFocus,
  onCloseAutoFocus,
  ...rest
}: OverlayPanelProps) {
  const { isOpen, requestClose, panel } = useOverlay()
  const scheme = useContext(OverlaySchemeContext)
  const keyboard = useKeyboard()
  // Asked while drawing: a field that takes the focus by itself has it before any effect runs.
  const [trail] = useState(() => focusTrail())
  useImperativeHandle(ref, () => panel.current as HTMLDivElement, [panel])
  useLayoutEffect(() => {
    if (panel.current) keepFocusTrail(panel.current, trail)
  }, [panel, trail])
  const isOnTop = useOverlayCloser(isOpen, requestClose)
  useDragToClose(panel, canDrag ? edge : undefined, requestClose)
  usePanelReplacement(panel)

  // A panel that leaves still shows what it said: its owner may have forgotten that already.
  const lastShown = useRef(children)
  useEffect(() => {
    if (isOpen) lastShown.current = children
  })

  return (
    <Dialog.Content
      {...rest}
      ref={panel}
      data-edge={edge}
      data-over-keyboard={keyboard.overlap > 0 || undefined}
      onOpenAutoFocus={(event) => {
        onOpenAutoFocus?.(event)
        const first = firstFocus(event.currentTarget as HTMLElement)
        if (!first) queueMicrotask(putCaretLast)
        if (event.defaultPrevented || !first) return
        event.preventDefault()
        first.focus({ preventScroll: true })
      }}
      onCloseAutoFocus={(event) => {
        onCloseAutoFocus?.(event)
        if (event.defaultPrevented) return
        event.preventDefault()
        returnFocus(event.currentTarget as HTMLElement)
      }}
      onEscapeKeyDown={(event) => {
        if (isOnTop()) onEscapeKeyDown?.(event)
        if (event.defaultPrevented) return
        event.preventDefault()
        // Not always this one: a viewer or the lock may lie above.
        topOverlayCloser()?.()
      }}
      onInteractOutside={(event) => {
        // A press in an overlay above may have closed that one by now.
        const isElsewhere = !isOnTop() || overlayAround(event.target as Element) !== null
        if (isElsewhere || isOnToastClose(event)) event.preventDefault()
        else onInteractOutside?.(event)
      }}
      style={
        {
          '--qu-keyboard': `${keyboard.overlap}px`,
          // Out of the way at once, though it still slides out.
          ...(!isOpen && { pointerEvents: 'none' }),
          ...style,
        } as typeof style
      }
      className={mergeClassNames(
        'qu-panel fixed z-overlay bg-card text-text outline-none',
        scheme,
        className,
      )}
    >
      {isOpen ? children : lastShown.current}
    </Dialog.Content>
  )
}
