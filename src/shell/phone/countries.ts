import { DEFAULT_PHONE_COUNTRY } from '#core/config/profile.ts'

export interface Country {
  /** Two capitals. */
  code: string
  /** "+" and the digits to dial; a few countries share theirs. */
  dial: string
}

/** One text, because it loads and parses faster than 68 objects. Their names are in country-names.ts. */
const CODES =
  'AF+93 AL+355 DZ+213 AR+54 AM+374 AU+61 AT+43 AZ+994 BH+973 BD+880 BE+32 BR+55 BG+359 CA+1 CN+86 ' +
  'CY+357 CZ+420 DK+45 EG+20 FI+358 FR+33 GE+995 DE+49 GR+30 HU+36 IN+91 ID+62 IR+98 IQ+964 IE+353 ' +
  'IT+39 JP+81 JO+962 KZ+7 KW+965 LB+961 MY+60 MX+52 NL+31 NZ+64 NO+47 OM+968 PK+92 PH+63 PL+48 ' +
  'PT+351 QA+974 RO+40 RU+7 SA+966 SG+65 ZA+27 KR+82 ES+34 LK+94 SE+46 CH+41 SY+963 TJ+992 TH+66 ' +
  'TR+90 TM+993 AE+971 GB+44 UA+380 US+1 UZ+998 VN+84'

export const COUNTRIES: readonly Country[] = CODES.split(' ').map((code) => ({
  code: code.slice(0, 2),
  dial: code.slice(2),
}))

export function findCountry(code: string | null | undefined): Country | null {
  return COUNTRIES.find((country) => country.code === code?.toUpperCase()) ?? null
}

/** A build's phone countries are all in the table. */
export const DEFAULT_COUNTRY = findCountry(DEFAULT_PHONE_COUNTRY) as Country

/** Two letters that fonts draw as one flag. */
export function flagEmoji(code: string): string {
  const firstSymbol = 0x1f1e6 - 'A'.charCodeAt(0)
  return code
    .toUpperCase()
    .replace(/[A-Z]/g, (letter) => String.fromCodePoint(firstSymbol + letter.charCodeAt(0)))
}

/** The country of a full number; of countries that share a prefix, the first in the table. */
export function countryForDialNumber(phone: string): Country | null {
  return COUNTRIES.reduce<Country | null>((best, country) => {
    const isBetter =
      phone.startsWith(country.dial) && country.dial.length > (best?.dial.length ?? 0)
    return isBetter ? country : best
  }, null)
}
