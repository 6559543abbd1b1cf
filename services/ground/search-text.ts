/** Zero-width characters, Arabic vowel signs and the tatweel: people type them or leave them out. */
const UNTYPED = /[\u200b-\u200d\ufeff\u064b-\u065f\u0670\u0640]/g

/** A text as the search compares it. */
export const searchable = (text: string): string =>
  text.replace(UNTYPED, '').replaceAll('ي', 'ی').replaceAll('ك', 'ک').toLowerCase().trim()
