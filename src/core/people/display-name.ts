import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { BOT_DISPLAY_NAME, isAssistantUserId } from '#lib/messages/bot-ids.ts'
import { currentLanguage, textsIn } from '../language/language.ts'
import { firstLetters } from './account-name.ts'
import { contactDisplayName } from './contact-names.ts'

/** What a service says about somebody; often only part of it. */
export interface Person {
  name?: string | null
  userId?: string | null
  id?: string | null
}

export function unknownPersonLabel(): string {
  return textsIn(currentLanguage(), 'common')('states.unknownPerson')
}

/** Whether a name or an id was made by a machine, and is nothing to show to people. */
function looksGenerated(text: string): boolean {
  return /^(?:[a-z]{2,8}_[0-9a-f]{8,}|(?:fam|spec)[0-9a-f]{10})$/i.test(text)
}

/** Some records hold a first name twice. */
function withoutRepeatedWords(name: string): string {
  const words = name.split(/\s+/)
  return words
    .filter((word, index) => word.toLowerCase() !== words[index - 1]?.toLowerCase())
    .join(' ')
}

function nameOfId(id: string): string {
  if (isAssistantUserId(id)) return BOT_DISPLAY_NAME
  if (!looksGenerated(id)) return id
  const known = contactDisplayName(id)
  // A service that knows no name may have given the id in its place.
  return known && !looksGenerated(known) ? known : unknownPersonLabel()
}

/** What a person is called on every screen. */
export function displayNameFor(person: Person): string {
  const [name, userId, id] = [person.name, person.userId, person.id].map((it) =>
    withoutDirectionOverrides(it ?? '').trim(),
  )
  if (isAssistantUserId(userId) || isAssistantUserId(id)) return BOT_DISPLAY_NAME
  const shown = name ? withoutRepeatedWords(name) : userId || id
  return shown ? nameOfId(shown) : 'Unknown'
}

/** Stands in for a missing picture. */
export function initialsFor(text: string): string {
  return firstLetters(text) || 'U'
}
