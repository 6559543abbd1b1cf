import { type ComponentProps, useState } from 'react'
import { lazyPart } from '#ui/screen/lazy-part.ts'

const CountrySheet = lazyPart(() => import('./CountrySheet.tsx').then((m) => m.CountrySheet))

/** The sheet of countries, which is fetched when it is first opened. */
export function CountryPicker(props: ComponentProps<typeof CountrySheet>) {
  // Stays drawn from then on, so that it can also slide away.
  const [wasOpen, setWasOpen] = useState(props.open)
  if (props.open && !wasOpen) setWasOpen(true)
  return wasOpen && <CountrySheet {...props} />
}
