/**
 * Turns a fixed table of rows, each a key, a Persian name, a latitude and a longitude, into
 * exported objects with named fields. `as const` keeps the keys as literal strings, so their type
 * can be read off the table.
 */
const PLACES = [
  ['yousefabad', 'یوسف‌آباد', 35.73, 51.405],
  ['amirabad', 'امیرآباد', 35.73, 51.39],
  ['abbasabad', 'عباس‌آباد', 35.73, 51.43],
  ['gisha', 'گیشا', 35.73, 51.377],
  ['vanak', 'ونک', 35.76, 51.405],
  ['karimkhan', 'کریم‌خان', 35.715, 51.42],
  ['moniriyeh', 'منیریه', 35.68, 51.4],
  ['sattarkhan', 'ستارخان', 35.718, 51.355],
  ['sadeghiyeh', 'صادقیه', 35.72, 51.33],
  ['saadatabad', 'سعادت‌آباد', 35.78, 51.375],
  ['punak', 'پونک', 35.762, 51.33],
  ['ekbatan', 'اکباتان', 35.708, 51.308],
  ['chitgar', 'چیتگر', 35.73, 51.21],
  ['tajrish', 'تجریش', 35.805, 51.43],
  ['niavaran', 'نیاوران', 35.815, 51.47],
  ['pasdaran', 'پاسداران', 35.77, 51.465],
  ['narmak', 'نارمک', 35.74, 51.5],
  ['tehranpars', 'تهرانپارس', 35.74, 51.54],
  ['piroozi', 'پیروزی', 35.692, 51.475],
  ['naziabad', 'نازی‌آباد', 35.64, 51.405],
  ['shahr_e_rey', 'شهرری', 35.595, 51.44],
] as const

/**
 * A union of the first column: a new row widens it, and a misspelt key fails to compile.
 */
export type NeighbourhoodKey = (typeof PLACES)[number][0]

/** Some of Tehran's, each with its rough centre. */
export const NEIGHBOURHOODS = PLACES.map(([key, name, lat, lng]) => ({ key, name, lat, lng }))
