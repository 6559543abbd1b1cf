import type { DependencyList } from 'react'
import { useLoader } from '#ui/screen/use-loader.ts'
import { useAccessLostHandler } from './persona.ts'

/** Loads what a growth screen shows; a failure may say that the access to the child has ended. */
export function useGrowthLoader<Data>(
  load: () => Promise<Data>,
  dependencies: DependencyList,
  version?: number,
) {
  return useLoader(load, dependencies, { version, onFailure: useAccessLostHandler() })
}
