import { keepForms } from '#core/page/kept-forms.ts'

/** Half-written comments, by message. */
export const commentDrafts = keepForms({ text: '' }, ({ text }) => text)
