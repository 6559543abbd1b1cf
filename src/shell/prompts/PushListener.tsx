import i18next from 'i18next'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { invalidateIdentityOnPush } from '#core/cache/identity.ts'
import { openTold } from '#core/cache/page-return.ts'
import { useCallSlot } from '#core/live/call-slot.ts'
import { isInSight } from '#core/lock/in-sight.ts'
import { shellNavigate } from '#core/navigation/shell-navigation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { notificationTextsIn } from '#lib/messages/previews.ts'
import { fieldsOf, textOf } from '#lib/readers.ts'
import { OPEN_MESSAGE } from '#lib/worker-messages.ts'
import { leaveTexts } from '#lib/worker-texts.ts'
import { isConversationOpen } from '#realtime/chat/open-conversations.ts'
import { notificationsSocket } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
import { pushToastFor, unwrapPushMessage } from './push-toasts.ts'
import { isToldHere, type PageNow } from './told-here.ts'

const thisPage: PageNow = {
  isInSight,
  hearsNow: notificationsSocket.hearsNow,
  canRing: () => useCallSlot.getState().startCall !== null,
  hasChatList: () => useCallSlot.getState().isAtHome,
  isConversationOpen,
}

function showPush(message: MessageEvent): void {
  const data = unwrapPushMessage(message.data)
  if (data === null) return
  invalidateIdentityOnPush(data)
  const isTold = isToldHere(fieldsOf(data), thisPage)
  message.ports[0]?.postMessage(isTold)
  const rule = pushToastFor(data)
  if (!rule || !isTold) return
  toast(i18next.t(rule.titleKey), {
    description: i18next.t(rule.bodyKey),
    action: { label: i18next.t('pushToast.open'), onClick: () => shellNavigate(rule.path) },
  })
}

function openTapped(message: MessageEvent): void {
  const { kind, path, data } = fieldsOf(message.data)
  if (kind !== OPEN_MESSAGE) return
  // Without an answer the worker loads the page anew.
  message.ports[0]?.postMessage(true)
  invalidateIdentityOnPush(data)
  openTold(textOf(path))
}

function useWorkerMessages(listener: (message: MessageEvent) => void): void {
  const isSignedIn = useAuthStore((state) => state.isAuthenticated)
  useEffect(() => {
    if (!isSignedIn || !('serviceWorker' in navigator)) return undefined
    navigator.serviceWorker.addEventListener('message', listener)
    return () => navigator.serviceWorker.removeEventListener('message', listener)
  }, [isSignedIn, listener])
}

/** Hears the service worker while somebody is signed in; draws nothing. */
export function PushListener() {
  const { language } = useTranslation().i18n
  useEffect(() => {
    // A device without room shows its notifications as the services write them.
    if ('serviceWorker' in navigator) void leaveTexts(notificationTextsIn(language)).catch(() => {})
  }, [language])
  useWorkerMessages(showPush)
  useWorkerMessages(openTapped)
  return null
}
