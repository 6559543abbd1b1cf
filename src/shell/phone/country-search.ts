import { textSearch } from '#lib/text-search.ts'
import type { Country } from './countries.ts'
import { countryNames, sortedCountries } from './country-names.ts'

interface CountrySearch {
  language: 'fa' | 'en'
  text: string
  /** Also finds countries by the digits to dial. */
  withDial?: boolean
  /** Come first, in this order. */
  pinnedCodes?: readonly string[]
}

export function findCountries(search: CountrySearch): readonly Country[] {
  const { language, withDial = false, pinnedCodes = [] } = search
  const all = sortedCountries(language)
  const pinned = pinnedCodes.flatMap((code) => all.filter((country) => country.code === code))
  const countries = [...pinned, ...all.filter((country) => !pinned.includes(country))]

  const text = search.text.trim()
  if (!text) return countries
  const digits = text.replace(/^(\+|00)/, '')
  const isDial = withDial && /^[0-9]+$/.test(digits)
  const matches = textSearch(text)
  return countries.filter(
    (country) =>
      Object.values(countryNames(country)).some(matches) ||
      (isDial && country.dial.slice(1).startsWith(digits)),
  )
}
