import type { DependencyList } from 'react'
import { useLoader } from '#ui/screen/use-loader.ts'
import { useAccessLostHandler } from './persona.ts'

/** Loads what a growth screen shows; a refusal may say that the access to the child is another. */
export function useGrowthLoader<Data>(
  load: () => Promise<Data>,
  dependencies: DependencyList,
  version?: number | string,
) {
  return useLoader(load, dependencies, { version, onFailure: useAccessLostHandler() })
}
