import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'

/** Has the assistant answer a message for which it has not found an end. */
export async function retryTurn(conversationId: string, messageId: string): Promise<void> {
  await apiClient.post(`${apiBaseUrl}/chat-v2/bot/retry-turn`, { conversationId, messageId })
}
