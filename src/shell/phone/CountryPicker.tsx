import { type ComponentProps, lazy, Suspense, useState } from 'react'

const CountrySheet = lazy(async () => ({
  default: (await import('./CountrySheet.tsx')).CountrySheet,
}))

/** The sheet of countries, which is fetched when it is first opened. */
export function CountryPicker(props: ComponentProps<typeof CountrySheet>) {
  // Stays drawn from then on, so that it can also slide away.
  const [wasOpen, setWasOpen] = useState(props.open)
  if (props.open && !wasOpen) setWasOpen(true)
  return (
    wasOpen && (
      <Suspense>
        <CountrySheet {...props} />
      </Suspense>
    )
  )
}
