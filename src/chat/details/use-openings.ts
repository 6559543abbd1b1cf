import { useState } from 'react'

/** Counts how often a sheet was opened. As the key of what it holds, each opening starts afresh. */
export function useOpenings(open: boolean): number {
  const [state, setState] = useState({ open, openings: 0 })
  if (open !== state.open) setState({ open, openings: state.openings + (open ? 1 : 0) })
  return state.openings
}
