import type { QueryKey } from '@tanstack/react-query'
import { type LoaderOptions, useLoader } from '#ui/screen/use-loader.ts'
import { useAccessLostHandler } from './persona.ts'

/** Loads what a growth screen shows. A refusal may mean that the family has changed a practitioner's access. */
export function useGrowthLoader<Data>(
  queryKey: QueryKey,
  load: () => Promise<Data>,
  options: Pick<LoaderOptions<Data>, 'bridged' | 'notNewest'> = {},
) {
  return useLoader(queryKey, load, { ...options, onFailure: useAccessLostHandler() })
}
