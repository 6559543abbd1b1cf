import type { MemberName } from '#account/family/use-family-changes.ts'
import { keepChanges } from '#core/page/kept-changes.ts'

/** By member. */
export const unsentNames = keepChanges<MemberName>()
