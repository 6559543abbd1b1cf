import { keepForms } from '#core/page/kept-forms.ts'

/** By room. */
export const appeals = keepForms({ note: '' }, ({ note }) => note)
