import type { Page } from '@playwright/test'

/**
 * Notes `props[prop][field]` of every component that React draws, as its developer tools would.
 * Returns how to take what was noted since the last time.
 */
export async function watchDrawing(page: Page, prop: string, field: string) {
  await page.addInitScript(noteDrawn, { prop, field })
  return () => page.evaluate<string[]>('takeDrawn()')
}

function noteDrawn({ prop, field }: { prop: string; field: string }): void {
  interface Fiber {
    flags: number
    child: Fiber | null
    sibling: Fiber | null
    alternate: Fiber | null
    type: unknown
    memoizedProps: Record<string, Record<string, string> | undefined> | null
  }
  const PERFORMED_WORK = 1
  const drawn: string[] = []
  const visit = (fiber: Fiber) => {
    const id = fiber.memoizedProps?.[prop]?.[field]
    if (id && typeof fiber.type !== 'string' && fiber.flags & PERFORMED_WORK) drawn.push(id)
    // Else nothing below was looked at.
    if (fiber.child === fiber.alternate?.child) return
    for (let child = fiber.child; child; child = child.sibling) visit(child)
  }
  Object.assign(globalThis, {
    takeDrawn: () => [...new Set(drawn.splice(0))],
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberUnmount() {},
      onCommitFiberRoot: (_renderer: number, root: { current: Fiber }) => visit(root.current),
    },
  })
}
