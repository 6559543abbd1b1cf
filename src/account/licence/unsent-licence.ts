import { keepForms } from '#core/page/kept-forms.ts'
import type { TypedLicense } from './save-licence.ts'

/** One, of whoever is signed in. */
export const OWN = 'own'
export const unsentLicense = keepForms<Partial<TypedLicense>>({}, ({ number }) => number ?? '')
