/*
 * Runs createRealtimeSession with real sockets, channel and activity store against a lab service
 * on a fake clock, through sign-in, token renewal, a lost connection and sign-out. After each step
 * it compares three things: whether notifications are connected, whether the chat shows activity,
 * and what was heard since the last look.
 */
import { expect, it } from 'vitest'
import { createLab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { createActivityStore } from '../chat/activity.ts'
import { createActivityChannel } from '../chat/activity-channel.ts'
import { createChatV2Socket } from '../sockets/chat-v2-socket.ts'
import { createNotificationsSocket } from '../sockets/notifications-socket.ts'
import { createLabPage } from '../sockets/testing/lab-page.ts'
import { createRealtimeSession } from './realtime-session.ts'

it('hears from others while somebody is signed in, and only then', async () => {
  const clock = createFakeClock()
  const lab = createLab({ clock, seed: 1 })
  const { page, signIn } = createLabPage(lab, clock)
  const { apiBaseUrl } = lab.config
  const chatV2Socket = createChatV2Socket(page, `${apiBaseUrl}/chat-v2`)
  const activity = createActivityStore(clock)
  const heard: unknown[] = []
  let isReachable = false
  const session = createRealtimeSession({
    chatV2Socket,
    notificationsSocket: createNotificationsSocket(page, apiBaseUrl),
    conversationSocket: { updateAuthToken: (token) => heard.push(token) },
    activityChannel: createActivityChannel(chatV2Socket),
    activity: activity.getState(),
    notices: { hear: ({ messageText }) => heard.push(messageText), forget: () => {} },
    keepListsCurrent: () => () => {},
    setNotificationConnected: (isConnected) => {
      isReachable = isConnected
    },
    log: () => {},
  })
  const chat = lab.driver.direct(MARYAM, AMIR)
  const amir = lab.driver.as(AMIR)
  const whatHappens = async () => {
    await clock.settle()
    const isActive = activity.getState().byConversation.has(chat)
    // Emptying the list here keeps each expectation to its own step.
    return { isReachable, isActive, heard: heard.splice(0) }
  }

  session.follow(signIn(MARYAM))
  await clock.settle()
  amir.type(chat)
  amir.send(chat, 'one')
  // No token is listed: the first one does not go through updateAuthToken.
  expect(await whatHappens()).toEqual({ isReachable: true, isActive: true, heard: ['one'] })

  const renewed = signIn(MARYAM)
  session.follow(renewed)
  // Following the same token twice must hand it over only once, and the renewal leaves the
  // connection and the activity as they were.
  session.follow(renewed)
  expect(await whatHappens()).toEqual({ isReachable: true, isActive: true, heard: [renewed] })

  lab.driver.cutSockets(MARYAM)
  // Losing the connection also clears the activity, which would otherwise stand with nobody left
  // to end it.
  expect(await whatHappens()).toEqual({ isReachable: false, isActive: false, heard: [] })
  // Time for the sockets to connect again by themselves, without another call of follow. Messages
  // are heard again, but the old activity does not return.
  await clock.advance(5000)
  amir.send(chat, 'two')
  expect(await whatHappens()).toEqual({ isReachable: true, isActive: false, heard: ['two'] })

  session.follow(null)
  amir.type(chat)
  amir.send(chat, 'three')
  expect(await whatHappens()).toEqual({ isReachable: false, isActive: false, heard: [] })
  lab.close()
})
