import { lazyPart } from '#ui/screen/lazy-part.ts'

export const ClinicMenuGroup = lazyPart(() =>
  import('./clinic/ClinicMenuGroup.tsx').then((m) => m.ClinicMenuGroup),
)
