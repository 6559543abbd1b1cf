import type { Language } from '#core/config/profile.ts'
import { COUNTRIES, type Country } from './countries.ts'

/** In English and in Persian. */
const ROWS =
  'AF|Afghanistan|افغانستان;AL|Albania|آلبانی;DZ|Algeria|الجزایر;AR|Argentina|آرژانتین;' +
  'AM|Armenia|ارمنستان;AU|Australia|استرالیا;AT|Austria|اتریش;AZ|Azerbaijan|جمهوری آذربایجان;' +
  'BH|Bahrain|بحرین;BD|Bangladesh|بنگلادش;BE|Belgium|بلژیک;BR|Brazil|برزیل;BG|Bulgaria|بلغارستان;' +
  'CA|Canada|کانادا;CN|China|چین;CY|Cyprus|قبرس;CZ|Czechia|چک;DK|Denmark|دانمارک;EG|Egypt|مصر;' +
  'FI|Finland|فنلاند;FR|France|فرانسه;GE|Georgia|گرجستان;DE|Germany|آلمان;GR|Greece|یونان;' +
  'HU|Hungary|مجارستان;IN|India|هند;ID|Indonesia|اندونزی;IR|Iran|ایران;IQ|Iraq|عراق;' +
  'IE|Ireland|ایرلند;IT|Italy|ایتالیا;JP|Japan|ژاپن;JO|Jordan|اردن;KZ|Kazakhstan|قزاقستان;' +
  'KW|Kuwait|کویت;LB|Lebanon|لبنان;MY|Malaysia|مالزی;MX|Mexico|مکزیک;NL|Netherlands|هلند;' +
  'NZ|New Zealand|نیوزیلند;NO|Norway|نروژ;OM|Oman|عمان;PK|Pakistan|پاکستان;PH|Philippines|فیلیپین;' +
  'PL|Poland|لهستان;PT|Portugal|پرتغال;QA|Qatar|قطر;RO|Romania|رومانی;RU|Russia|روسیه;' +
  'SA|Saudi Arabia|عربستان سعودی;SG|Singapore|سنگاپور;ZA|South Africa|آفریقای جنوبی;' +
  'KR|South Korea|کرهٔ جنوبی;ES|Spain|اسپانیا;LK|Sri Lanka|سری‌لانکا;SE|Sweden|سوئد;' +
  'CH|Switzerland|سوئیس;SY|Syria|سوریه;TJ|Tajikistan|تاجیکستان;TH|Thailand|تایلند;TR|Turkey|ترکیه;' +
  'TM|Turkmenistan|ترکمنستان;AE|United Arab Emirates|امارات;GB|United Kingdom|بریتانیا;' +
  'UA|Ukraine|اوکراین;US|United States|آمریکا;UZ|Uzbekistan|ازبکستان;VN|Vietnam|ویتنام'

const NAMES = new Map(
  ROWS.split(';').map((row) => {
    const [code, en = '', fa = ''] = row.split('|')
    return [code, { en, fa }]
  }),
)

export const countryNames = ({ code }: Country) => NAMES.get(code) ?? { en: code, fa: code }

export const countryName = (country: Country, language: string) =>
  countryNames(country)[language === 'fa' ? 'fa' : 'en']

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
