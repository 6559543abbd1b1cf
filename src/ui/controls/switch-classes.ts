/** What `Switch` and `ToggleSwitch` look like. The thumb lies at the start, and moves towards the end. */
export const trackClass =
  'block h-7 w-[2.875rem] flex-none rounded-pill p-[3px] text-start transition-colors duration-base'

export const thumbClass =
  'block size-[1.375rem] rounded-pill bg-on-dark shadow-[0_1px_2px_var(--qu-scrim)] transition-transform duration-base'
