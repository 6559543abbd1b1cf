import { keepForms } from '#core/page/kept-forms.ts'

/** What is typed as an appeal against a ban, by room. */
export const appeals = keepForms({ note: '' }, ({ note }) => note)
