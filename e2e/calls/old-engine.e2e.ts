import { findChromium } from '../../scripts/browsers.mjs'
import { FAKE_MEDIA, QUIET } from '../shared/browser-flags.ts'
import { expect, test } from '../shared/fixtures.ts'
import { hears, hearsNothing, holdsNoMedia } from './media.ts'
import { answer, callOf, coupleAtPhones, hangUp, hearEachOther, keyOf, placeCall } from './steps.ts'

test('an old phone and a new one hear each other', async ({ page, lab, playwright }) => {
  test.slow()
  // The old engine is one process with one storage: it cannot be two people.
  const newer = await playwright.chromium.launch({
    executablePath: findChromium(),
    args: [...QUIET, ...FAKE_MEDIA],
    env: process.env,
  })
  try {
    const { maryam, amir } = await coupleAtPhones(page, lab, () => newer.newPage())
    await maryam.context().grantPermissions(['microphone'])
    await placeCall(amir)
    await answer(maryam)
    await hearEachOther(amir, maryam)

    await keyOf(maryam, 'Mute microphone').click()
    await Promise.all([hearsNothing(amir), hears(maryam)])

    await hangUp(maryam)
    await holdsNoMedia(maryam)
    await expect(callOf(amir)).toBeHidden()
  } finally {
    await newer.close()
  }
})
