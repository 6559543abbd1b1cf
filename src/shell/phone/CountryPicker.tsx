import type { ComponentProps } from 'react'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { useHasBeen } from '#ui/use-has-been.ts'

const CountrySheet = lazyPart(() => import('./CountrySheet.tsx').then((m) => m.CountrySheet))

/** The sheet of countries, which is fetched when it is first opened. */
export function CountryPicker(props: ComponentProps<typeof CountrySheet>) {
  return useHasBeen(props.open) && <CountrySheet {...props} />
}
