import { createContext, useContext, useEffect } from 'react'

/** Keeps the row around it drawn, until the function that it returns is called. */
export const KeepRowContext = createContext<(() => () => void) | null>(null)

/** Keeps the row drawn while something in it plays or is open: a list takes down the rows far from view. */
export function useKeepDrawn(isInUse: boolean): void {
  const keepRow = useContext(KeepRowContext)
  useEffect(() => (isInUse ? keepRow?.() : undefined), [isInUse, keepRow])
}
