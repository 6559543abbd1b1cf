import { DEFAULT_PHONE_COUNTRY, type Language } from '#core/config/profile.ts'

export interface Country {
  /** Two capitals. */
  code: string
  /** "+" and the digits to dial; a few countries share theirs. */
  dial: string
  en: string
  fa: string
}

/** One text, because it loads and parses faster than 68 objects. */
const ROWS =
  'AF|+93|Afghanistan|افغانستان;AL|+355|Albania|آلبانی;DZ|+213|Algeria|الجزایر;' +
  'AR|+54|Argentina|آرژانتین;AM|+374|Armenia|ارمنستان;AU|+61|Australia|استرالیا;' +
  'AT|+43|Austria|اتریش;AZ|+994|Azerbaijan|جمهوری آذربایجان;BH|+973|Bahrain|بحرین;' +
  'BD|+880|Bangladesh|بنگلادش;BE|+32|Belgium|بلژیک;BR|+55|Brazil|برزیل;' +
  'BG|+359|Bulgaria|بلغارستان;CA|+1|Canada|کانادا;CN|+86|China|چین;CY|+357|Cyprus|قبرس;' +
  'CZ|+420|Czechia|چک;DK|+45|Denmark|دانمارک;EG|+20|Egypt|مصر;FI|+358|Finland|فنلاند;' +
  'FR|+33|France|فرانسه;GE|+995|Georgia|گرجستان;DE|+49|Germany|آلمان;GR|+30|Greece|یونان;' +
  'HU|+36|Hungary|مجارستان;IN|+91|India|هند;ID|+62|Indonesia|اندونزی;IR|+98|Iran|ایران;' +
  'IQ|+964|Iraq|عراق;IE|+353|Ireland|ایرلند;IT|+39|Italy|ایتالیا;JP|+81|Japan|ژاپن;' +
  'JO|+962|Jordan|اردن;KZ|+7|Kazakhstan|قزاقستان;KW|+965|Kuwait|کویت;LB|+961|Lebanon|لبنان;' +
  'MY|+60|Malaysia|مالزی;MX|+52|Mexico|مکزیک;NL|+31|Netherlands|هلند;' +
  'NZ|+64|New Zealand|نیوزیلند;NO|+47|Norway|نروژ;OM|+968|Oman|عمان;' +
  'PK|+92|Pakistan|پاکستان;PH|+63|Philippines|فیلیپین;PL|+48|Poland|لهستان;' +
  'PT|+351|Portugal|پرتغال;QA|+974|Qatar|قطر;RO|+40|Romania|رومانی;RU|+7|Russia|روسیه;' +
  'SA|+966|Saudi Arabia|عربستان سعودی;SG|+65|Singapore|سنگاپور;' +
  'ZA|+27|South Africa|آفریقای جنوبی;KR|+82|South Korea|کرهٔ جنوبی;ES|+34|Spain|اسپانیا;' +
  'LK|+94|Sri Lanka|سری‌لانکا;SE|+46|Sweden|سوئد;CH|+41|Switzerland|سوئیس;' +
  'SY|+963|Syria|سوریه;TJ|+992|Tajikistan|تاجیکستان;TH|+66|Thailand|تایلند;' +
  'TR|+90|Turkey|ترکیه;TM|+993|Turkmenistan|ترکمنستان;AE|+971|United Arab Emirates|امارات;' +
  'GB|+44|United Kingdom|بریتانیا;UA|+380|Ukraine|اوکراین;US|+1|United States|آمریکا;' +
  'UZ|+998|Uzbekistan|ازبکستان;VN|+84|Vietnam|ویتنام'

const COUNTRIES: readonly Country[] = ROWS.split(';').map((row) => {
  const [code = '', dial = '', en = '', fa = ''] = row.split('|')
  return { code, dial, en, fa }
})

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

export function countryName(country: Country, language: string): string {
  return language === 'fa' ? country.fa : country.en
}

const sorted = new Map<Language, readonly Country[]>()

export function sortedCountries(language: Language): readonly Country[] {
  let countries = sorted.get(language)
  if (!countries) {
    const { compare } = new Intl.Collator(language)
    countries = [...COUNTRIES].sort((a, b) =>
      compare(countryName(a, language), countryName(b, language)),
    )
    sorted.set(language, countries)
  }
  return countries
}

/** The country of a full number; of countries that share a prefix, the first in the table. */
export function countryForDialNumber(phone: string): Country | null {
  return COUNTRIES.reduce<Country | null>((best, country) => {
    const isBetter =
      phone.startsWith(country.dial) && country.dial.length > (best?.dial.length ?? 0)
    return isBetter ? country : best
  }, null)
}
