import { createContext, useContext, useEffect } from 'react'

/** Keeps the row around it drawn, until the function that it returns is called. */
export const KeepRowContext = createContext<(() => () => void) | null>(null)

/** A list takes down the rows that are far from view, and with them whatever plays or is open there. */
export function useKeepDrawn(isInUse: boolean): void {
  const keepRow = useContext(KeepRowContext)
  useEffect(() => (isInUse ? keepRow?.() : undefined), [isInUse, keepRow])
}
