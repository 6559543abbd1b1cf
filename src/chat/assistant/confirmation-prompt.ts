import { ACTION_TOKEN_PATTERN } from '#lib/messages/action-code.ts'

const ASKS = /confirm|تایید/i

/** Quoted words name the action: whatever they say, they do not tell how it went. */
const QUOTED = /«[^«»]*»|“[^“”]*”|"[^"]*"/g

const IS_OVER =
  /carried out|cancelled|no longer applies|has passed|لغو شد|انجام شد|معتبر نیست|گذشته است/i

/** Whether a message of the assistant waits for a yes or no. */
export function isAssistantConfirmationPrompt(text: string): boolean {
  return (
    ACTION_TOKEN_PATTERN.test(text) && ASKS.test(text) && !IS_OVER.test(text.replace(QUOTED, ' '))
  )
}
