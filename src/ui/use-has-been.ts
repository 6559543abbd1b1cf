import { useState } from 'react'

/** True for good once `isSo` was: what has been opened stays drawn, so that it can also slide away. */
export function useHasBeen(isSo: boolean): boolean {
  const [wasSo, setWasSo] = useState(isSo)
  if (isSo && !wasSo) setWasSo(true)
  return wasSo
}
