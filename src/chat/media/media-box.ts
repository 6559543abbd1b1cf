/** Pictures and videos in a message, whose boxes have their size before anything has loaded. */
export const mediaBoxClass =
  'relative block w-[min(20rem,78vw)] max-w-full overflow-hidden rounded-sm small:w-[min(21.25rem,78vw)]'
