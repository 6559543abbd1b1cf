export interface BubbleLayout {
  /** The face beside the column. */
  row: string
  column: string
  corners: string
}

const OWN: BubbleLayout = {
  row: 'flex w-full min-w-0 gap-2 flex-row-reverse rtl:flex-row',
  column: 'flex min-w-0 flex-col items-end rtl:items-start',
  corners: 'rounded-bubble rounded-br-tail',
}

const OTHERS: BubbleLayout = {
  row: 'flex w-full min-w-0 gap-2 rtl:flex-row-reverse',
  column: 'flex min-w-0 flex-col items-start rtl:items-end',
  corners: 'rounded-bubble rounded-bl-tail',
}

/** Own messages lie on the right and others' on the left, in every language. */
export function chatBubbleLayout(isOwn: boolean): BubbleLayout {
  return isOwn ? OWN : OTHERS
}

/** The most that a bubble takes of its row. */
export const bubbleWidthClass = 'max-w-[80%] small:max-w-[62%]'
