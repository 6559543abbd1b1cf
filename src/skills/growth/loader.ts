import type { QueryKey } from '@tanstack/react-query'
import { useLoader } from '#ui/screen/use-loader.ts'
import { useAccessLostHandler } from './persona.ts'

/** Loads what a growth screen shows; a refusal may say that the access to the child is another. */
export function useGrowthLoader<Data>(queryKey: QueryKey, load: () => Promise<Data>) {
  return useLoader(queryKey, load, { onFailure: useAccessLostHandler() })
}
