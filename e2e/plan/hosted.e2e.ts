/*
 * Follows a family through an online session held inside the app: waiting, listening, speaking on
 * the stage and leaving, also when a phone call, the app's lock or a second device comes between.
 * Each journey plans the session 'talk' for Maryam with Elham as its practitioner. The other side
 * is then played either by the handle from host(), which acts on the service directly, or by a
 * real second browser where sound and picture have to travel. What counts in the end is taken from
 * the devices held, the roster and the leave requests sent, not from the screen alone.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, ELHAM, MARYAM, PARVIN } from '../../services/testing/people.ts'
import { hears, hearsNothing, heldMedia, holdsNoMedia, sees, watchMedia } from '../calls/media.ts'
import { answer, callOf, hangUp, keyOf } from '../calls/steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor, setPin } from '../shared/lock-steps.ts'
import { NOON_ZONE } from './noon-zone.ts'

const PATH = '/planner/sessions/talk/live'
/**
 * The same session by its room and event, the way Elham and Parvin enter; Maryam comes through
 * PATH, from her plan.
 */
const stagePath = (place: { roomId: string; eventId: string }) =>
  `/rooms/${place.roomId}/live/${place.eventId}`

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const heading = (page: Page, name: string) => page.getByRole('heading', { name })
/**
 * Presses the names one after the other. The last match is taken, because a dialog may repeat the
 * name of a button that lies behind it.
 */
const press = async (page: Page, ...names: string[]) => {
  for (const name of names) await button(page, name).last().click()
}

/**
 * Language and media watch are set up before signing in, so they are there when the session's page
 * loads. The page is returned so that a new device can be opened and kept in one expression.
 */
async function open(page: Page, lab: Lab, phone: string, path: string): Promise<Page> {
  await inLanguage(page, 'en')
  await watchMedia(page)
  await signedIn(page, lab, phone)
  await page.goto(path)
  return page
}

/** Elham holds it: only a family's home has a stage to speak from, and she has one. */
function planTalk(lab: Lab) {
  // The session starts now, and 'hosted' keeps it inside the app; a later journey swaps that for a
  // link.
  const practitionerUid = lab.driver.person(ELHAM).uid
  lab.driver.plan(MARYAM, {
    sessions: [
      {
        id: 'talk',
        title: 'Speech',
        inMinutes: 0,
        timezone: NOON_ZONE,
        destination: 'hosted',
        practitionerUid,
      },
    ],
  })
  return lab.driver.planSession('talk')
}
test.use({ timezoneId: NOON_ZONE })

/**
 * Needs a signed-in page that can be rung. isRunning asks the service anew at each call, so it can
 * be used before and after the step that should end the call.
 */
async function takeCall(page: Page, lab: Lab) {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const { roomId } = lab.driver.onPhone(AMIR).place(chat)
  await answer(page)
  lab.driver.enterRoom(AMIR, roomId)
  return { isRunning: () => Boolean(lab.driver.callIn(chat)) }
}

/** The others are there through the stage of the hidden room. */
async function enterStage(page: Page): Promise<void> {
  await press(page, 'OK')
  await expect(page.getByRole('img', { name: /^Audience/ })).toBeVisible()
}

/**
 * Counts from the moment it is called, and returns a reader instead of a number. Requests are
 * counted when sent, even if no answer ever comes.
 */
function countLeaves(page: Page) {
  let count = 0
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/leave')) count++
  })
  return () => count
}

test('a family ends a call for its session, is brought up to speak, is muted, and leaves', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  const host = planTalk(lab).host()
  const maryam = lab.driver.person(MARYAM).uid
  await open(page, lab, MARYAM, '/planner')
  const row = page.getByTestId('plan-sessions').getByRole('button', { name: 'Speech' })
  await expect(row).toBeVisible()
  const call = await takeCall(page, lab)
  await keyOf(page, 'Minimize call').click()
  await row.click()
  await press(page, 'Join session', 'End the current one and join')
  await expect(page.getByText('You can wait right here.')).toBeVisible()
  await expect(heading(page, 'Speech')).toBeVisible()
  await expect(page.getByText("This session isn't recorded.")).toBeVisible()
  // Changed while she waits: the notice has to follow without a reload.
  lab.driver.rooms.changeEvent(host.eventId, { recorded: 1 })
  await expect(page.getByText('This session is recorded.')).toBeVisible()
  expect(call.isRunning()).toBe(false)
  // The call had the microphone; once it is ended for the session, the waiting page may hold no
  // device.
  await holdsNoMedia(page)

  host.start()
  const therapist = await open(await openDevice(), lab, ELHAM, stagePath(host))
  await enterStage(therapist)
  // The button's name tells the present state, so pressing 'Mic off' turns the microphone on.
  await press(therapist, 'Mic off')
  await hears(page)
  await expect(page.getByRole('listitem').filter({ hasText: 'Session host' })).toBeVisible()

  await press(page, 'Raise hand')
  await expect(page.getByText('Your hand is raised')).toBeVisible()
  await press(therapist, 'Raised hands', 'Invite', 'Close')
  await press(page, 'Accept')
  await page.getByRole('switch', { name: 'With microphone on' }).click()
  await press(page, 'Join the stage')
  await hears(therapist)

  const blame = page.getByText('The practitioner muted your microphone')
  host.mute(maryam)
  await expect(blame).toBeVisible()
  await hearsNothing(therapist)
  // Turning the camera on must not undo the mute: the picture arrives while the button still reads
  // 'Mic off'. She can then unmute herself, which also takes the notice away.
  await press(page, 'Camera off')
  await sees(therapist)
  await expect(page.getByRole('listitem').filter({ hasText: 'You' }).locator('video')).toBeVisible()
  await expect(button(page, 'Mic off')).toBeVisible()
  await press(page, 'Mic off')
  await hears(therapist)
  await expect(blame).toBeHidden()

  await test.step('the devices close although the service never answers', async () => {
    const leaves = countLeaves(page)
    // A handler that neither answers nor passes the request on leaves it hanging, so the page has
    // to close the devices without waiting for the service.
    await page.route('**/leave', () => {})
    await press(page, 'Leave', 'Leave session')
    await expect(row).toBeVisible()
    await holdsNoMedia(page)
    expect(leaves()).toBe(1)
  })
})

test('a speaker with a camera is seen, until the session ends', async ({
  page,
  lab,
  openDevice,
}) => {
  const host = planTalk(lab).host()
  const parvin = lab.driver.person(PARVIN).uid
  // The session is planned for Maryam's family, so Parvin is let in before she opens it.
  host.admit(parvin)
  host.start()
  const [speaker] = await Promise.all([
    openDevice().then((device) => open(device, lab, PARVIN, stagePath(host))),
    open(page, lab, MARYAM, PATH),
  ])
  await enterStage(speaker)
  await expect(page.getByText('Listeners · 2')).toBeVisible()
  await expectUsableByEverybody(page, 'main')
  host.invite(parvin)
  await press(speaker, 'Accept')
  await speaker.getByRole('switch', { name: 'Join with microphone on' }).click()
  await speaker.getByRole('switch', { name: 'Join with camera on' }).click()
  await press(speaker, 'Join Stage')
  const picture = page.getByRole('listitem').filter({ hasText: 'Participant' }).locator('video')
  // The width stays 0 until the video has received a picture, so this tells a running camera from
  // an empty element.
  const width = () => picture.evaluate((video: HTMLVideoElement) => video.videoWidth)
  await expect.poll(width).toBeGreaterThan(0)

  host.end()
  await expect(heading(page, 'The session has ended')).toBeVisible()
  await holdsNoMedia(page)
})

test('a session is really left, by whatever way', async ({ page, lab }) => {
  const host = planTalk(lab).host()
  const maryam = lab.driver.person(MARYAM).uid
  const listeners = () => host.roster().audienceCount
  const isListening = () => expect(page.getByText(/^Listeners · 1/)).toBeVisible()
  const leaves = countLeaves(page)
  await open(page, lab, MARYAM, PATH)
  await expect(page.getByText('You can wait right here.')).toBeVisible()

  await test.step('a call that is accepted ends the wait; coming back asks first', async () => {
    const call = await takeCall(page, lab)
    await expect(page).toHaveURL('/planner')
    await keyOf(page, 'Minimize call').click()
    // Started only now, so that coming back leads into a running session while the call is still
    // on. The call may end only after the question is answered, hence the checks on both sides of
    // the press.
    host.start()
    await jumpTo(page, PATH)
    await expect(page.getByRole('alertdialog', { name: /another online session/ })).toBeVisible()
    expect(call.isRunning()).toBe(true)
    await press(page, 'End the current one and join')
    await isListening()
    expect(call.isRunning()).toBe(false)
  })

  await test.step('the way back of the browser', async () => {
    await page.goBack()
    // Polled on the service's own roster, as the leaving reaches it some time after the page has
    // gone.
    await expect.poll(listeners).toBe(0)
    await holdsNoMedia(page)
    await page.goForward()
    await isListening()
  })

  await test.step('an invitation that is waved away is declined', async () => {
    host.invite(maryam)
    const question = page.getByRole('alertdialog', { name: /invited you to speak/ })
    await expect(question).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(question).toBeHidden()
  })

  await test.step('a call that is accepted on the stage gets the microphone alone', async () => {
    host.invite(maryam)
    await press(page, 'Accept')
    await page.getByRole('switch', { name: 'With camera on' }).click()
    await press(page, 'Join the stage')
    await expect(button(page, 'Camera on')).toBeVisible()
    await expect(button(page, 'Mic off')).toBeVisible()
    // Earlier steps have sent leaves of their own, so only the difference counts: exactly one for
    // this departure.
    const before = leaves()
    await takeCall(page, lab)
    await expect(page).toHaveURL('/planner')
    const captured = async () => (await heldMedia(page)).tracks.map(({ kind }) => kind)
    // She was on the stage with the camera on and the microphone off. After taking the call it
    // must be the reverse, with the camera given back; the set folds several audio tracks into one
    // entry.
    await expect.poll(async () => [...new Set(await captured())]).toEqual(['audio'])
    await expect.poll(() => host.roster().stage.map(({ userId }) => userId)).not.toContain(maryam)
    expect(leaves()).toBe(before + 1)
    await hangUp(page)
    await expect(callOf(page)).toBeHidden()
  })

  await page.goto(PATH)
  await isListening()
  host.remove(maryam)
  await expect(heading(page, "You're no longer in this session")).toBeVisible()
  await holdsNoMedia(page)
})

test('a locked app enters no session; one that runs goes on under the lock, and on another device', async ({
  page,
  lab,
  openDevice,
}) => {
  const host = planTalk(lab).host()
  host.start()
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await setPin(page, '1234')
  // Collects requests that would enter the session or its media. Listening starts before the page
  // is opened, so an entry made under the lock cannot slip by.
  const entries: string[] = []
  page.on('request', (request) => {
    if (/\/(attend|mediasoup-endpoint)\b/.test(request.url())) entries.push(request.url())
  })
  const roster = page.waitForResponse('**/roster')
  await page.goto(PATH)
  await roster
  await expect(heading(page, 'Enter your PIN to open Quorel')).toBeVisible()
  // By the next reading of the roster, an entry would long have been sent.
  const next = page.waitForResponse('**/roster')
  // Moves the page's clock on, so the next reading of the roster falls due without a real wait.
  await page.clock.fastForward(15_000)
  await next
  expect(entries).toEqual([])
  await page.keyboard.type('1234')
  await expect(page.getByText('Listeners · 1')).toBeVisible()

  // Just over a minute away is enough for the lock to close again, this time over a session that
  // is running.
  await leaveFor(page, 61_000)
  await expect(heading(page, 'Enter your PIN to open Quorel')).toBeVisible()
  // Waits until the page itself has been told of the invitation while locked, so the question
  // after unlocking comes from what it learned under the lock.
  const told = page.waitForResponse(
    async (answer) =>
      answer.url().endsWith('/roster') && (await answer.text()).includes('"stageInvited":true'),
  )
  host.invite(lab.driver.person(MARYAM).uid)
  await told
  await page.keyboard.type('1234')
  // The focus rests on the refusal, so a stray Enter after the PIN does not bring her onto the
  // stage.
  await expect(button(page, 'No, thanks')).toBeFocused()
  await press(page, 'Accept', 'Join the stage')

  const laptop = await open(await openDevice(), lab, MARYAM, PATH)
  // The laptop has the stage controls without a new invitation: her place moves over with her.
  await press(laptop, 'Mic off')
  const leaves = countLeaves(page)
  await expect(heading(page, "You've joined on another device or tab")).toBeVisible()
  await press(page, 'Back to Plan')
  await expect(page.getByTestId('plan-sessions')).toBeVisible()
  // The replaced device must go quietly. Both devices belong to the same person, so a leave from
  // here could take her off the stage on the laptop.
  expect(leaves()).toBe(0)
  await expect(button(laptop, 'Mic on')).toBeVisible()
})

test('a session that cannot be joined here says why, and what can be done', async ({
  page,
  lab,
}) => {
  const talk = planTalk(lab)
  // Fails the first join only; 'Try again' then reaches the waiting room.
  lab.driver.fault({ path: '/v1/steps/talk:join', answer: { status: 503 } })
  await open(page, lab, MARYAM, PATH)
  await expect(page.getByRole('alert', { name: "Couldn't connect to the session" })).toBeVisible()
  await expectUsableByEverybody(page, 'main')
  await press(page, 'Try again')
  await expect(page.getByText('You can wait right here.')).toBeVisible()
  talk.host().cancel()
  await expect(heading(page, 'This session was cancelled')).toBeVisible()

  talk.change({ destination: 'https://meet.example/nika' })
  await page.reload()
  const link = page.getByRole('link', { name: 'Open link' })
  await expect(link).toHaveAttribute('href', 'https://meet.example/nika')

  // An hour ahead is too early to join. Trying again would not help, so that button must be gone,
  // which is checked once the heading shows that the page has settled.
  talk.startIn(60)
  await page.reload()
  await expect(heading(page, "This session can't be joined right now")).toBeVisible()
  await expect(button(page, 'Try again')).toBeHidden()
  await press(page, 'Back to Plan')
  await expect(page).toHaveURL('/planner')
})
