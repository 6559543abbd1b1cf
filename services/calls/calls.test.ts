import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { deviceOf } from '../testing/device.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, SARA } from '../testing/people.ts'

const EVENTS = 'invite accepted declined no-answer timeout cancelled ended'
  .split(' ')
  .concat(['requested', 'cancelled', 'accepted', 'declined'].map((how) => `upgrade-${how}`))
  .map((name) => `call:${name}`)

let clock: FakeClock
let lab: Lab
let direct: string

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  direct = lab.driver.direct(MARYAM, AMIR)
})

afterEach(() => {
  lab.close()
  expect(lab.complaints).toEqual([])
})

async function phoneOf(number: string) {
  const device = deviceOf(lab, number)
  const { take } = device.listen(EVENTS, `${lab.config.apiBaseUrl}/notifications`)
  await clock.settle()
  return {
    ...device,
    invite: (conversationId: string) =>
      device.ask('POST', '/calls/invite', { conversationId, kind: 'audio' }),
    step: (callId: string, name: string, body?: object) =>
      device.ask('POST', `/calls/${callId}/${name}`, body),
    async heard() {
      await clock.settle()
      return take().map(({ event, state }) => `${event.slice('call:'.length)} ${state}`)
    },
  }
}

it.each([
  ['declined', ['callee decline', 'caller cancel'], ['declined declined']],
  ['cancelled', ['caller cancel', 'callee accept'], ['cancelled cancelled']],
  ['not answered', [], ['timeout timeout']],
  [
    'hung up',
    ['callee accept', 'callee ended', 'caller ended'],
    ['accepted accepted', 'ended ended'],
  ],
  ['cancelled too late', ['callee accept', 'caller cancel'], ['accepted accepted', 'ended ended']],
])('tells every device once of a call that is %s', async (_how, steps, events) => {
  const [caller, callee] = [await phoneOf(MARYAM), await phoneOf(AMIR)]
  const devices = [caller, callee, await phoneOf(MARYAM), await phoneOf(AMIR)]
  const { call } = await caller.invite(direct)
  expect(await callee.ask('GET', '/calls/pending')).toMatchObject({ call })
  for (const step of steps) {
    const [who, name = ''] = step.split(' ')
    await (who === 'caller' ? caller : callee).step(call.callId, name)
  }
  await clock.advance(Date.parse(call.expiresAt) - clock.now())
  for (const device of devices) expect(await device.heard()).toEqual(['invite ringing', ...events])
  expect(await callee.ask('GET', '/calls/pending')).toMatchObject({ call: null })
  expect(await callee.ask('GET', `/calls/active/${direct}`)).toMatchObject({ call: null })
})

it('refuses strangers, the blocked, the assistant, and whoever calls a busy person', async () => {
  const [maryam, sara, elham] = [await phoneOf(MARYAM), await phoneOf(SARA), await phoneOf(ELHAM)]
  expect(await maryam.invite(lab.driver.direct(MARYAM, 'assistant'))).toMatchObject({ status: 403 })
  const { call } = await maryam.invite(direct)
  expect(await elham.invite(direct)).toMatchObject({ status: 404 })
  expect(await elham.step(call.callId, 'accept')).toMatchObject({ status: 404 })
  expect(await elham.ask('GET', `/rooms/${call.roomId}/mediasoup-endpoint`)).toMatchObject({
    status: 404,
  })
  expect(() => lab.driver.enterRoom(AMIR, call.roomId)).toThrow('may not join')
  const withSara = lab.driver.direct(MARYAM, SARA)
  lab.driver.onPhone(AMIR).accept(call.callId)
  expect(await sara.invite(withSara)).toMatchObject({ status: 409 })
  await maryam.step(call.callId, 'cancel')
  lab.driver.as(MARYAM).act('chat:block-user', { blockedUserId: sara.uid, origin: 'chat' })
  expect(await sara.invite(withSara)).toMatchObject({ status: 403 })
})

it('lets two who call each other both ring', async () => {
  const [maryam, amir] = [await phoneOf(MARYAM), await phoneOf(AMIR)]
  const [{ call: hers }, { call: his }] = [await maryam.invite(direct), await amir.invite(direct)]
  expect(await amir.ask('GET', '/calls/pending')).toMatchObject({ call: hers })
  expect(await maryam.ask('GET', '/calls/pending')).toMatchObject({ call: his })
  expect(await maryam.ask('GET', `/calls/active/${direct}`)).toMatchObject({ call: his })
})

it('keeps the call of a group until its last party leaves, and lets people in late', async () => {
  const group = lab.driver.group('همراهان نیکا')
  const [maryam, sara] = [await phoneOf(MARYAM), await phoneOf(SARA)]
  const { take } = sara.listen(['call:no-answer'], `${lab.config.apiBaseUrl}/notifications`)
  lab.driver.ringFor(2000)
  const { call } = await maryam.invite(group)
  await sara.step(call.callId, 'decline')
  lab.driver.onPhone(AMIR).accept(call.callId)
  await clock.advance(2000)
  const answered = [sara.uid, lab.driver.person(AMIR).uid]
  expect(take()[0]?.recipients_no_answer).toEqual(
    call.recipients.filter((uid: string) => !answered.includes(uid)),
  )
  await sara.step(call.callId, 'accept')
  await maryam.step(call.callId, 'ended')
  lab.driver.onPhone(AMIR).hangUp(call.callId)
  expect(lab.driver.callIn(group)).toMatchObject({ state: 'accepted' })
  await sara.step(call.callId, 'ended')
  expect(await maryam.heard()).toEqual([
    'invite ringing',
    'declined ringing',
    'accepted accepted',
    'no-answer accepted',
    'accepted accepted',
    'ended ended',
  ])
})

it('turns a call to video only when the other side agrees', async () => {
  const [maryam, amir] = [await phoneOf(MARYAM), await phoneOf(AMIR)]
  const { callId } = (await maryam.invite(direct)).call
  await amir.step(callId, 'accept')
  for (const accept of [false, true]) {
    const { call } = await maryam.step(callId, 'upgrade-request')
    expect(call).toMatchObject({ kind: 'audio', pendingUpgrade: { by: maryam.uid } })
    expect(await maryam.step(callId, 'upgrade-response', { accept })).toMatchObject({ status: 403 })
    expect(await amir.step(callId, 'upgrade-response', { accept })).toMatchObject({
      call: { kind: accept ? 'video' : 'audio', pendingUpgrade: null },
    })
  }
})

it.each([
  ['closes the page', 'leave', 5000],
  ['loses the network', 'vanish', 40_000],
] as const)('ends a call whose one side %s, unless it returns', async (_how, go, patienceMs) => {
  const { callId, roomId } = lab.driver.onPhone(MARYAM).place(direct)
  await (await phoneOf(AMIR)).step(callId, 'accept')
  lab.driver.enterRoom(MARYAM, roomId)
  lab.driver.enterRoom(AMIR, roomId)[go]()
  await clock.advance(patienceMs - 1)
  const returned = lab.driver.enterRoom(AMIR, roomId)
  await clock.advance(120_000)
  expect(lab.driver.callIn(direct)).toMatchObject({ callId })
  returned[go]()
  await clock.advance(patienceMs)
  expect(lab.driver.callIn(direct)).toBeNull()
  expect(lab.driver.peopleInRoom(roomId)).toEqual([])
})

it('frees the line of somebody who accepts and never comes', async () => {
  const { callId } = lab.driver.onPhone(MARYAM).place(direct)
  await (await phoneOf(AMIR)).step(callId, 'accept')
  await clock.advance(60_000)
  expect(lab.driver.callIn(direct)).toBeNull()
})

it("lets the caller back into the group's call without accepting, and keeps it for them", async () => {
  const group = lab.driver.group('همراهان نیکا')
  const { callId, roomId } = lab.driver.onPhone(MARYAM).place(group)
  lab.driver.onPhone(AMIR).accept(callId)
  lab.driver.onPhone(MARYAM).hangUp(callId)
  lab.driver.enterRoom(MARYAM, roomId)
  await clock.settle()
  lab.driver.onPhone(AMIR).hangUp(callId)
  expect(lab.driver.callIn(group)?.callId).toBe(callId)
})
