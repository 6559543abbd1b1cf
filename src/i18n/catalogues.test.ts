import { expect, test } from 'vitest'

type Texts = { readonly [key: string]: string | Texts }

const files = import.meta.glob<Texts>('./*/*.{en,fa}.ts', { eager: true, import: 'default' })

function flat(texts: Texts, path = ''): [key: string, text: string][] {
  return Object.entries(texts).flatMap(([name, value]) =>
    typeof value === 'string' ? [[path + name, value]] : flat(value, `${path}${name}.`),
  )
}

/** What the screens fill in: placeholders and tags. */
const slots = (text: string) => String([...new Set(text.match(/\{\{.*?\}\}|<.*?>/g))].sort())

/** Persian leaves the name out here. */
const SHORTER_IN_PERSIAN = ['blockedCallToast']

/** `cat_other` is a category of support tickets. */
const PLURAL = /(?<!\.cat)_(one|other)$/

/** "2 open reports": with a single one, these words are wrong. */
const MANY = /\{\{(n|num|count|days|hours)\}\} ([a-z]+ )?([a-z]+s|people|children)\b/

/** There are always several of them, or one has a text of its own. */
const NEVER_ONE = [
  'ageMinimum.body',
  'activity.count',
  'group.toastMembersAdded',
  'upload.limits.photos',
  'resultN',
  'medPhoto.ask.countMismatch',
  'compat.other_children',
  'practitioner.assign.doneMany',
  'practitioner.clients.ageYears',
]

// The two ways to lose half-spaces, and the words that only look like it.
const DETACHED = /(?<![آ-ی\u200c])ن?می[آ-ی]|[ب-خس-غف-نهکگپچی]های?(?![آ-ی])/
const MISSPELT =
  /هاید|هاند|گفتوگو|جستوجو|بهروز|بهزودی|دستکم|یکبار|تازها|توانبخشی|روانشناس|چکتر|رگتر|[كيىةۀ!]|ه\u200cی(?![آ-ی])/
const CORRECT = /^(میزبان|میکروفون|میلی|میان|تنها|انتها)/

const words = (text: string) => text.match(/[آ-ی\u200c!]+/g) ?? []
const isMisspelt = (word: string) =>
  MISSPELT.test(word) || (DETACHED.test(word) && !CORRECT.test(word))

const namespaces = [
  ...new Set(Object.keys(files).map((file) => file.replace(/\.(en|fa)\.ts$/, ''))),
]

test.each(namespaces)('%s says the same in both languages, spelt well', (namespace) => {
  const en = new Map(flat(files[`${namespace}.en.ts`] ?? {}))
  const fa = new Map(flat(files[`${namespace}.fa.ts`] ?? {}))
  expect([...fa.keys()].sort()).toEqual([...en.keys()].sort())

  const faults = [...en].flatMap(([key, english]) => {
    const persian = fa.get(key) ?? ''
    const pair = PLURAL.test(key) ? ['_one', '_other'].map((form) => key.replace(PLURAL, form)) : []
    return [
      ...(english.trim() && persian.trim() ? [] : [`${key} is empty`]),
      ...(slots(english) === slots(persian) || SHORTER_IN_PERSIAN.includes(key)
        ? []
        : [`${key}: other placeholders`]),
      ...pair.filter((form) => !en.has(form)).map((form) => `${form} is missing`),
      ...(MANY.test(english) && pair.length === 0 && !NEVER_ONE.includes(key)
        ? [`${key} has no words for one`]
        : []),
      ...words(persian)
        .filter(isMisspelt)
        .map((word) => `${key}: ${word}`),
    ]
  })
  expect(faults).toEqual([])
})
