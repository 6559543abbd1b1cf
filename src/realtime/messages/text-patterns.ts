/** Zero-width characters: space, non-joiner, joiner and no-break space. */
export const INVISIBLE_CHARS_RE = /\u200B|\u200C|\u200D|\uFEFF/g

/** Vowel signs and the stretching line. */
export const ARABIC_MARKS_RE = /[\u064B-\u065F\u0670\u0640]/g
