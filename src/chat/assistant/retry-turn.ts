import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'

/** Asks the assistant once more for an answer that never came. */
export async function retryTurn(conversationId: string, messageId: string): Promise<void> {
  await apiClient.post(`${apiBaseUrl}/chat-v2/bot/retry-turn`, { conversationId, messageId })
}
