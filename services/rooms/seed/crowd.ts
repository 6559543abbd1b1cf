/**
 * Supplies names and remarks for filling a room with made-up people.
 */
const FIRST_NAMES =
  'آوا بهرام ترانه جواد حدیث داریوش رویا سهراب شبنم فرزاد کتایون مهران یلدا'.split(' ')
const LAST_NAMES = 'آذری بختیاری پناهی جلالی خسروی دهقان رحیمی سپهری طاهری قاسمی گلزار'.split(' ')

/**
 * The 13 first and 11 last names wrap separately, so a full name repeats only after 143 people:
 * index 13 has the first name of 0 but another last name.
 */
export const crowdName = (index: number) => ({
  firstName: FIRST_NAMES[index % FIRST_NAMES.length] ?? '',
  lastName: LAST_NAMES[index % LAST_NAMES.length] ?? '',
})

export const CROWD_COMMENTS = [
  'سلام، صدا خوب می‌آید.',
  'ما هم دقیقاً همین مشکل را داریم.',
  'برای بچهٔ چهارساله هم همین روش جواب می‌دهد؟ پسر من هنوز جمله نمی‌گوید و با اشاره منظورش را می‌رساند.',
  'ممنون، یادداشت کردم.',
  'می‌شود قسمت آخر را یک بار دیگر بگویید؟',
]
