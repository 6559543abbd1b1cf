import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { useGroupChange } from './use-group-change.ts'

interface GroupSettingsProps {
  conversation: Conversation
  isAdmin: boolean
}

/** What holds for a whole group. The switches show how it is, not what was asked for. */
export function GroupSettings({ conversation, isAdmin }: GroupSettingsProps) {
  const { t } = useTranslation('chat')
  const { conversationId, type, adminOnlyMessages, isPublic } = conversation
  const { changing, changeGroup } = useGroupChange(conversationId, t('group.toastSettingFailed'))

  return (
    <ListGroup
      variant="list"
      caption={t('group.settingsHeading')}
      className="[&>div>*+*]:before:start-0"
    >
      {type === 'group' && (
        <ListRow
          wrap
          title={t('group.adminOnlyTitle')}
          caption={t('group.adminOnlyDesc')}
          trailing={
            <ToggleSwitch
              label={t('group.adminOnlyTitle')}
              checked={adminOnlyMessages === true}
              disabled={!isAdmin || 'adminOnlyMessages' in changing}
              onChange={(on) =>
                changeGroup({
                  to: { adminOnlyMessages: on },
                  send: () => ConversationAdminApi.updateAdminOnlyMessages(conversationId, on),
                  done: t(on ? 'group.toastAdminOnlyOn' : 'group.toastAdminOnlyOff'),
                })
              }
            />
          }
        />
      )}
      <ListRow
        wrap
        title={t('group.publicTitle')}
        caption={t('group.publicDesc')}
        trailing={
          <ToggleSwitch
            label={t('group.publicTitle')}
            checked={isPublic !== false}
            disabled={!isAdmin || 'isPublic' in changing}
            onChange={(on) =>
              changeGroup({
                to: { isPublic: on },
                send: () =>
                  ConversationAdminApi.updateConversation(conversationId, { isPublic: on }),
                done: t(on ? 'group.toastMarkedPublic' : 'group.toastMarkedPrivate'),
              })
            }
          />
        }
      />
    </ListGroup>
  )
}
