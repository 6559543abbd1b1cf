/** The shared layout of bottom sheets: a column whose body scrolls between its title and buttons. */
export const bottomSheetClass =
  'mx-auto flex max-h-[min(var(--qu-sheet-h),calc(var(--qu-viewport-h)-var(--qu-keyboard)-var(--qu-safe-top)-0.5rem))] w-full max-w-[36rem] flex-col'

export const sheetTitleClass = 'flex-none pb-4 pt-1.5 text-lead font-bold text-heading'

/** The part of such a sheet that scrolls; as wide as the sheet, so that it cuts no focus ring. */
export const sheetBodyClass = '-mx-5 min-h-0 flex-1 overflow-y-auto overscroll-contain px-5'
