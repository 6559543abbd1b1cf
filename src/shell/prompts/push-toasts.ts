import { addTexts } from '#core/language/language.ts'
import en from '#i18n/common/push-toast.en.ts'
import fa from '#i18n/common/push-toast.fa.ts'
import { type PushData, pushOpenTarget } from '#lib/push-target.ts'
import { PUSH_MESSAGE, PUSH_TOAST_KEYS } from '#lib/worker-messages.ts'

addTexts('common', { en, fa })

type PushToastKey = (typeof PUSH_TOAST_KEYS)[keyof typeof PUSH_TOAST_KEYS]

/** Both texts are in the common catalogue. */
interface PushToastRule {
  titleKey: `pushToast.${PushToastKey}.title`
  bodyKey: `pushToast.${PushToastKey}.body`
  /** What the toast opens. */
  path: string
}

/** A map finds no "toString" and no other name that every object has. */
const keyByType = new Map<unknown, PushToastKey>(Object.entries(PUSH_TOAST_KEYS))

/** What the service worker hands to an open page in place of a notification of the system. */
export function unwrapPushMessage(message: unknown): unknown {
  const { kind, data = null } = Object(message)
  return kind === PUSH_MESSAGE ? data : null
}

export function pushToastFor(data: unknown): PushToastRule | null {
  const push: PushData = Object(data)
  const key = keyByType.get(push.type)
  if (!key) return null
  return {
    titleKey: `pushToast.${key}.title`,
    bodyKey: `pushToast.${key}.body`,
    path: pushOpenTarget(push) ?? '/',
  }
}
