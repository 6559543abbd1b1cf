import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { dictationSupported, startDictation } from './dictation.ts'

let recogniser: FakeRecogniser
let told: string[]

class FakeRecogniser {
  lang = ''
  onresult?: (event: unknown) => void
  onerror?: (event: unknown) => void
  onend?: () => void
  stop = vi.fn()
  abort = vi.fn()
  start() {
    recogniser = this
  }
  /** A result that ends in "…" may still change. */
  hear(...results: string[]) {
    this.onresult?.({
      results: results.map((text) =>
        Object.assign([{ transcript: text.replace('…', '') }], { isFinal: !text.endsWith('…') }),
      ),
    })
  }
}

const start = (language = 'en') =>
  startDictation(language, {
    onInterim: (text) => told.push(`so far: ${text}`),
    onFinal: (text) => told.push(`final: ${text}`),
    onFailure: (kind) => told.push(`failure: ${kind}`),
  })

beforeEach(() => {
  told = []
  vi.stubGlobal('webkitSpeechRecognition', FakeRecogniser)
})

afterEach(() => vi.unstubAllGlobals())

it.each([
  [['she…', 'she likes…', 'she likes trains…'], 'she likes trains', ''],
  [['she likes', ' she likes ', ' ', 'she'], 'she likes', 'she likes'],
  [['she likes', 'she likes trains…'], 'she likes trains', 'she likes'],
  [['she likes', 'red trains…'], 'she likes red trains', 'she likes'],
  [['she likes', 'red', 'red trains'], 'she likes red trains', 'she likes red trains'],
  [['she', 'likes', 'she likes trains'], 'she likes trains', 'she likes trains'],
  [['car', 'carpet'], 'car carpet', 'car carpet'],
])('folds %j into one text', (results, shown, final) => {
  start()
  recogniser.hear(...results)
  recogniser.onend?.()
  expect(told).toEqual([`so far: ${shown}`, `final: ${final}`])
})

it('listens in the language of the page', () => {
  start('fa')
  expect(recogniser.lang).toBe('fa-IR')
  start('en')
  expect(recogniser.lang).toBe('en-GB')
})

it('still delivers the text when an abort follows the stop', () => {
  const dictation = start()
  dictation?.stop()
  dictation?.abort()
  recogniser.hear('trains')
  recogniser.onend?.()
  expect(told).toEqual(['so far: trains', 'final: trains'])
  expect(recogniser.stop).toHaveBeenCalledOnce()
  expect(recogniser.abort).not.toHaveBeenCalled()
})

it('says nothing more after an abort, whatever the browser sends', () => {
  start()?.abort()
  recogniser.hear('trains')
  recogniser.onerror?.({ error: 'aborted' })
  recogniser.onend?.()
  expect(recogniser.abort).toHaveBeenCalledOnce()
  expect(told).toEqual([])
})

it.each([
  ['not-allowed', 'permission-denied'],
  ['service-not-allowed', 'permission-denied'],
  ['audio-capture', 'no-microphone'],
  ['language-not-supported', 'language-unsupported'],
  ['no-speech', 'no-speech'],
  ['network', 'failed'],
])('reports the error %s as %s, and no text after it', (error, kind) => {
  start()
  recogniser.onerror?.({ error })
  recogniser.onend?.()
  expect(told).toEqual([`failure: ${kind}`])
})

it('says why it could not begin', () => {
  vi.spyOn(FakeRecogniser.prototype, 'start').mockImplementationOnce(() => {
    throw new Error('busy')
  })
  expect(dictationSupported()).toBe(true)
  expect(start()).toBeNull()
  vi.unstubAllGlobals()
  expect(dictationSupported()).toBe(false)
  expect(start()).toBeNull()
  expect(told).toEqual(['failure: failed', 'failure: unsupported'])
})
