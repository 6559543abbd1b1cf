/** The box of a picture or a video in a message, which has its size before anything has loaded. */
export const mediaBoxClass =
  'relative block w-[min(20rem,78vw)] max-w-full overflow-hidden rounded-sm small:w-[min(21.25rem,78vw)]'
