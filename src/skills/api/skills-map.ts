import { useQuery } from '@tanstack/react-query'
import type { MapBranch } from './records.ts'
import { skillsApi } from './skills-api.ts'

const skillsMapQueryKey = ['skills', 'map'] as const
/** The map is the same for every child, and is seldom edited. */
const FRESH_MS = 3_600_000

export function useSkillsMap() {
  return useQuery({ queryKey: skillsMapQueryKey, queryFn: skillsApi.map, staleTime: FRESH_MS })
}

export function branchTitles(branches: readonly MapBranch[] = []): ReadonlyMap<string, string> {
  return new Map(branches.map(({ key, title }) => [key, title]))
}
