import type { CatalogueChoice, OverviewSection } from '#account/child/records.ts'

type Catalogue = readonly CatalogueChoice[]

/** The branch of the growth path that teaches what a group asks about. */
export const dailyLifeGroupBranches = {
  eating: 'eating_mealtime',
  toilet: 'dressing_hygiene',
  dressing: 'dressing_hygiene',
  washing: 'dressing_hygiene',
} as const

const choiceOf = (catalog: Catalogue, key: string) => catalog.find((choice) => choice.key === key)

/** The choice that this key stands for today. */
export const catalogueTarget = (catalog: Catalogue, key: string): string =>
  choiceOf(catalog, key)?.mergedInto ?? key

/** Every key under which a family may hold this choice. */
export function catalogueSiblings(catalog: Catalogue, key: string): string[] {
  const target = catalogueTarget(catalog, key)
  const merged = catalog.filter(({ mergedInto }) => mergedInto === target)
  return [...new Set([key, target, ...merged.map((choice) => choice.key)])]
}

/** What cannot be true beside this choice. It is enough that one of the two names the other. */
export function displacedChoices(catalog: Catalogue, key: string): string[] {
  const target = catalogueTarget(catalog, key)
  const excludes = (one: string, other: string) => choiceOf(catalog, one)?.excludes?.includes(other)
  const displaced = catalog.flatMap((choice) => {
    const other = catalogueTarget(catalog, choice.key)
    const contradicts = other !== target && (excludes(target, other) || excludes(other, target))
    return contradicts ? catalogueSiblings(catalog, choice.key) : []
  })
  return [...new Set(displaced)]
}

export const visibleCatalogue = (catalog: Catalogue, isHeld: (key: string) => boolean) =>
  catalog.filter(({ key, mergedInto, retired }) => !mergedInto && (!retired || isHeld(key)))

/** Choices without a group come first, under the empty key. */
export function groupCatalogue(choices: Catalogue): [group: string, choices: CatalogueChoice[]][] {
  const groups = new Map<string, CatalogueChoice[]>([['', []]])
  for (const choice of choices) {
    const group = choice.group ?? ''
    groups.set(group, [...(groups.get(group) ?? []), choice])
  }
  return [...groups].filter(([, members]) => members.length > 0)
}

export const isSingleSelect = (section: OverviewSection, group: string): boolean =>
  section.groups?.find(({ key }) => key === group)?.singleSelect ?? section.exclusiveGroups

/** All that the service drops when this is chosen: in a group of one answer, the other answers too. */
export function choicesDroppedBy(section: OverviewSection, key: string): string[] {
  const { catalog } = section
  const group = choiceOf(catalog, key)?.group
  const answers =
    group && isSingleSelect(section, group) ? catalog.filter((one) => one.group === group) : []
  const own = catalogueSiblings(catalog, key)
  return [
    ...displacedChoices(catalog, key),
    ...answers.flatMap((answer) => catalogueSiblings(catalog, answer.key)),
  ].filter((other) => !own.includes(other))
}
