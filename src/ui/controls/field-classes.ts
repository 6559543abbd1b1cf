/** The look of a compact field. 16 px on phones, or iPhones zoom into it when it takes the focus. */
export const compactFieldClass =
  'block w-full min-w-0 rounded-sm border border-input-border bg-card px-3 text-body leading-tight text-text transition-colors duration-fast placeholder:text-text-faint placeholder:opacity-100 focus:border-teal-bright focus:outline-none disabled:pointer-events-none disabled:opacity-45 aria-[invalid=true]:border-error medium:text-small medium:leading-tight'

/** The look of a single-line field in the form of a screen. */
export function fieldInputClass(invalid = false): string {
  return `block w-full min-w-0 min-h-[3.25rem] rounded-field border-[1.5px] bg-card px-3.5 text-body leading-tight text-text transition-colors duration-fast placeholder:text-text-faint placeholder:opacity-100 focus:border-teal-bright focus:outline-none ${invalid ? 'border-error' : 'border-input-border'}`
}
