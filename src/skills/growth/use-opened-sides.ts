import { useOpening } from '#ui/screen/use-opening.ts'

/**
 * What a screen shows beside its main thing. A side that was missing as the screen opened would push what can be
 * tapped by then: it stays away until somebody asks for it, until the next opening, or until nobody sees the page.
 */
export function useOpenedSides<Read extends object>(
  id: string,
  read: Read,
  without: Partial<Read>,
  reload: () => Promise<{ data?: Read }>,
) {
  const names = Object.keys(without) as (keyof Read)[]
  const missingIn = (one: Read) => names.filter((name) => one[name] === without[name])
  const missing = missingIn(read)
  const { opening, setOpening } = useOpening(id, missing, true)
  const away = opening?.value ?? missing
  return {
    opened: { ...read, ...Object.fromEntries(away.map((name) => [name, without[name]])) },
    async ask(): Promise<void> {
      const hasCome = away.some((name) => !missing.includes(name))
      const newest = hasCome ? read : (await reload()).data
      if (newest) setOpening({ id, value: missingIn(newest) })
    },
  }
}
