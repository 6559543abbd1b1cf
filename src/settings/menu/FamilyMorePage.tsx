import { MorePage } from './MorePage.tsx'

/** A screen of its own, so that the build knows the menu's frame to belong to both personas. */
export function FamilyMorePage() {
  return <MorePage persona="guardian" />
}
