import type { ConversationSettingsApi } from '../conversations/conversations-client.ts'
import { actionFailedError, actionTimedOutError } from './chat-errors.ts'
import type { ChatV2Api } from './chat-v2-api.ts'
import type { Outcomes } from './outcomes.ts'

const EVENT = 'chat:block-user'

/** Blocks a person, and returns once that is certain; otherwise the error can be shown. */
export function createBlockUser(
  api: Pick<ChatV2Api, 'isConnected' | 'blockUserDirect' | 'onUserBlocked'>,
  outcomes: Pick<Outcomes, 'isHeard'>,
  settings: Pick<ConversationSettingsApi, 'getBlockStatus'>,
) {
  return async function blockUser(userId: string, origin?: string): Promise<void> {
    if (!api.isConnected()) throw actionFailedError(EVENT)
    const heard = outcomes.isHeard((hear) =>
      api.onUserBlocked(({ blockedUserId }) => {
        if (blockedUserId === userId) hear()
      }),
    )
    api.blockUserDirect(userId, origin)
    if (await heard) return
    if (!(await settings.getBlockStatus(userId).catch(() => false))) {
      throw actionTimedOutError(EVENT)
    }
  }
}
