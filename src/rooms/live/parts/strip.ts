/** A line of news at the foot of the stage. */
export const stripClass =
  'flex min-h-12 flex-none items-center gap-2 rounded-field bg-live-pill px-3 py-0.5 text-start text-small [&>svg]:size-[18px] [&>svg]:flex-none'
