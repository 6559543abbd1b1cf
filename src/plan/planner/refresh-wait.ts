const PLAN_REFRESH_COOLDOWN_MS = 20_000

/** When the last refresh began. It outlasts the page: leaving and coming back is no way around the wait. */
let lastStart = 0

/** How long is left to wait, rounded up to whole seconds. A clock that was set back ends the wait. */
export function planRefreshRemaining(): number {
  const passed = Date.now() - lastStart
  return passed < 0 ? 0 : Math.max(0, Math.ceil((PLAN_REFRESH_COOLDOWN_MS - passed) / 1000) * 1000)
}

export function tryStartPlanRefresh(): boolean {
  if (planRefreshRemaining() > 0) return false
  lastStart = Date.now()
  return true
}
