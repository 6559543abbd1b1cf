import type { ReactNode } from 'react'

/** A line between the messages that nobody wrote. */
export function CentredNote({ children }: { children: ReactNode }) {
  return (
    <div className="flex justify-center">
      <p className="max-w-[92%] rounded-card bg-cream-warm px-3 py-1 text-center text-caption text-text-secondary [overflow-wrap:anywhere]">
        {children}
      </p>
    </div>
  )
}
