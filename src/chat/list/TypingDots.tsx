const DELAYS_MS = [0, 150, 300]

/** Three moving dots, beside the words that say who is doing what. */
export function TypingDots() {
  return (
    <span aria-hidden="true" className="flex flex-none items-center gap-[0.1875rem]">
      {DELAYS_MS.map((delay) => (
        <span
          key={delay}
          style={{ animationDelay: `${delay}ms` }}
          className="size-[0.3125rem] animate-bounce rounded-pill bg-teal motion-reduce:animate-none"
        />
      ))}
    </span>
  )
}
