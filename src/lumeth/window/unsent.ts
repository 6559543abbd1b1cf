import { keepForms } from '#core/page/kept-forms.ts'

/** Of a host about a request, by window. */
export const decisions = keepForms({ price: '', word: '' }, ({ price, word }) => price + word)

/** To the parent, by window. */
export const messages = keepForms({ text: '' }, ({ text }) => text)

/** By window. */
export const ratings = keepForms({ stars: 0, text: '' }, ({ text }) => text)
