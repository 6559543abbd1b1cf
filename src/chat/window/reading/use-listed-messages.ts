import { useMemo } from 'react'
import { featureFlags } from '#core/config/feature-flags.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { isHiddenFamilyMessage } from '#lib/family-messages.ts'

/** Without what this deployment does not show. */
export function useListedMessages(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  return useMemo(() => {
    const familyMembers = featureFlags.familyMembers()
    if (familyMembers) return messages
    return messages.filter(({ type }) => !isHiddenFamilyMessage(type, familyMembers))
  }, [messages])
}
