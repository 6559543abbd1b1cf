import { readStoredRecord, tabStorage } from '#core/page/storage.ts'
import { TYPED_NUMBER_KEY } from '#core/persona/pending-registration.ts'
import { type Country, DEFAULT_COUNTRY, findCountry } from '../phone/countries.ts'

export interface TypedNumber {
  country: Country
  phoneText: string
}

/**
 * The number as it was typed last in this tab. A phone may drop the page while its owner reads the
 * terms or the text message, and nobody wants to type it again.
 */
export function keptNumber(): TypedNumber {
  const { code, phoneText } = readStoredRecord(tabStorage, TYPED_NUMBER_KEY) ?? {}
  return {
    country: findCountry(typeof code === 'string' ? code : null) ?? DEFAULT_COUNTRY,
    phoneText: typeof phoneText === 'string' ? phoneText : '',
  }
}

export function keepNumber({ country, phoneText }: TypedNumber): void {
  if (phoneText)
    tabStorage.write(TYPED_NUMBER_KEY, JSON.stringify({ code: country.code, phoneText }))
  else tabStorage.remove(TYPED_NUMBER_KEY)
}
