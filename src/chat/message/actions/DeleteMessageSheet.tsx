import { useTranslation } from 'react-i18next'
import { MessageActions } from '#realtime/messages/page-messages.ts'
import type { DeleteScope } from '#realtime/operations/chat-v2-api.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'

interface DeleteMessageSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  messageId: string
  conversationId: string
  isOwn: boolean
}

export function DeleteMessageSheet({
  open,
  onOpenChange,
  messageId,
  conversationId,
  isOwn,
}: DeleteMessageSheetProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const deleteFor = (scope: DeleteScope) => {
    onOpenChange(false)
    // Why it could not begin has been said by then.
    MessageActions.deleteMessage({ conversationId, messageId, scope }).catch(() => undefined)
  }
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" hideClose role="alertdialog" className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{t('message.deleteTitle')}</SheetTitle>
        <div className="flex flex-none flex-col gap-2">
          {isOwn && (
            <AppButton variant="danger" size="lg" block onClick={() => deleteFor('everyone')}>
              {t('actions.deleteForEveryone')}
            </AppButton>
          )}
          <AppButton variant="danger-outline" size="lg" block onClick={() => deleteFor('me')}>
            {t('actions.deleteForMe')}
          </AppButton>
          <AppButton data-initial-focus="" size="lg" block onClick={() => onOpenChange(false)}>
            {common('actions.cancel')}
          </AppButton>
        </div>
      </SheetContent>
    </Sheet>
  )
}
