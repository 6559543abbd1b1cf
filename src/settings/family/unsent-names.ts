import type { MemberName } from '#account/family/use-family-changes.ts'
import { keepChanges } from '#core/page/kept-changes.ts'

/** What is typed as a member's new name, by member. */
export const unsentNames = keepChanges<MemberName>()
