import { PersonaNotAvailableError } from '#core/persona/persona-errors.ts'

/** What to say when somebody did not get to their other home; a text of "auth". */
export const switchFailureKey = (error: unknown) =>
  error instanceof PersonaNotAvailableError ? 'persona.switchNotYet' : 'persona.switchFailed'
