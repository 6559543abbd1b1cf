import { keepForms } from '#core/page/kept-forms.ts'
import type { TypedLicense } from './save-licence.ts'

/** The subject of the only form there is: that of whoever is signed in. */
export const OWN = 'own'
export const unsentLicense = keepForms<Partial<TypedLicense>>({}, ({ number }) => number ?? '')
