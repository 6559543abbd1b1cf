/**
 * An age as people say it, for a text with a wording for "months": below two years a whole one says nothing of
 * a child, who would be 0 years old for long.
 */
export const spokenAge = (months: number) =>
  months < 24
    ? { count: months, context: 'months' }
    : { count: Math.floor(months / 12), context: '' }
