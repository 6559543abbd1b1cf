import { create } from 'zustand'
import { isNativeShell } from '../config/platform.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { currentAccessToken } from '../session/page-session.ts'
import { notificationServiceConfigured } from './notification-service.ts'

/** Whether this phone may still get messages of somebody who has left it. The push bridge takes that back. */
export const usePhoneRemoval = create(() => ({ isUnconfirmed: false }))

// Not in the bridge: a session may be found ended before that has loaded.
onSignOut('device', () => {
  if (isNativeShell() && notificationServiceConfigured && currentAccessToken()) {
    usePhoneRemoval.setState({ isUnconfirmed: true })
  }
})
