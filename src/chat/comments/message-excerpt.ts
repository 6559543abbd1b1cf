import type { ChatMessage } from '#core/records/message.ts'

const LONGEST = 60

/** The beginning of a message, in whole characters. */
export function messageExcerpt({ text }: Pick<ChatMessage, 'text'>): string {
  const characters = [...text]
  return characters.length > LONGEST ? `${characters.slice(0, LONGEST).join('')}...` : text
}
