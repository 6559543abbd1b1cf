/** The rounded box that takes the text, and whatever stands in its place. */
export const fieldClass =
  'flex min-w-0 flex-1 rounded-[1.375rem] bg-card ring-1 ring-inset ring-input-border focus-within:ring-[1.5px] focus-within:ring-teal-bright'

/** The one main button of the composer. */
export const roundButtonClass =
  'grid size-tap flex-none place-items-center rounded-pill bg-cta text-on-dark transition-colors duration-fast hover:bg-cta-hover disabled:pointer-events-none disabled:opacity-45'
