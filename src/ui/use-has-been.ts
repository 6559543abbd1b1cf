import { useState } from 'react'

/** True for good once it was: what was opened stays drawn, for one, so that it can also slide away. */
export function useHasBeen(isSo: boolean): boolean {
  const [wasSo, setWasSo] = useState(isSo)
  if (isSo && !wasSo) setWasSo(true)
  return wasSo
}
