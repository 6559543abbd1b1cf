/** What `Switch` and `ToggleSwitch` look like. The thumb lies at the start, and moves towards the end. */
export const trackClass =
  'block h-[28px] w-[46px] flex-none rounded-pill p-[3px] text-start transition-colors duration-base'

export const thumbClass =
  'block size-[22px] rounded-pill bg-on-dark shadow-[0_1px_2px_var(--qu-scrim)] transition-transform duration-base'
