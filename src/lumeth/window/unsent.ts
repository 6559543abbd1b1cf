import { keepForms } from '#core/page/kept-forms.ts'

/** What a host types about a request, by window. */
export const decisions = keepForms({ price: '', word: '' }, ({ price, word }) => price + word)

/** What a host types to the parent, by window. */
export const messages = keepForms({ text: '' }, ({ text }) => text)

/** What is typed for a rating, by window. */
export const ratings = keepForms({ stars: 0, text: '' }, ({ text }) => text)
