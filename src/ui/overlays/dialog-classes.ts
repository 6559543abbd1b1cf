/** Centred in what the keyboard leaves of the screen. */
export const dialogPanelClass =
  'left-1/2 top-[calc(50%-var(--qu-keyboard)/2)] flex max-h-[calc(var(--qu-viewport-h)-var(--qu-keyboard)-2rem)] w-[calc(100%-2rem)] -translate-x-1/2 -translate-y-1/2 flex-col gap-4 overflow-y-auto overscroll-contain rounded-sheet p-5 shadow-float small:max-w-[32rem]'
