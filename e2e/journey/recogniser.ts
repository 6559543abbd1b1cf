import type { Page } from '@playwright/test'

/** What the recogniser on the page can be made to do. */
interface Script {
  hear(transcript: string, isFinal: boolean): void
  fail(error: string): void
  end(): void
  /** The language in which it listens, or null while it does not. */
  language: string | null
}

type Scripted = typeof globalThis & { dictationScript: Script }

/**
 * Puts a speech recogniser on every page that loads from now on: it hears what the journey says. With
 * `endsLate`, a stop is answered only when the journey calls `end`.
 */
export async function scriptRecogniser(page: Page, { endsLate = false } = {}) {
  await page.addInitScript((late) => {
    class Recogniser implements Script {
      lang = ''
      language: string | null = null
      onresult?: (event: unknown) => void
      onerror?: (event: unknown) => void
      onend?: () => void
      results: { isFinal: boolean }[] = []

      start() {
        this.language = this.lang
        ;(globalThis as Scripted).dictationScript = this
      }
      stop() {
        if (!late) queueMicrotask(() => this.end())
      }
      abort() {
        queueMicrotask(() => this.fail('aborted'))
      }
      hear(transcript: string, isFinal: boolean) {
        const certain = this.results.filter((result) => result.isFinal)
        this.results = [...certain, Object.assign([{ transcript }], { isFinal })]
        this.onresult?.({ results: this.results })
      }
      fail(error: string) {
        this.onerror?.({ error })
        this.end()
      }
      end() {
        this.language = null
        this.onend?.()
      }
    }
    Object.assign(globalThis, { SpeechRecognition: Recogniser })
  }, endsLate)

  const hear = (words: string, isFinal: boolean) =>
    page.evaluate(([text, final]) => (globalThis as Scripted).dictationScript.hear(text, final), [
      words,
      isFinal,
    ] as const)

  return {
    /** Words that the next ones replace. */
    guess: (words: string) => hear(words, false),
    say: (words: string) => hear(words, true),
    /** By the browser's name for it, such as "no-speech". */
    fail: (error: string) =>
      page.evaluate((name) => (globalThis as Scripted).dictationScript.fail(name), error),
    end: () => page.evaluate(() => (globalThis as Scripted).dictationScript.end()),
    /** Such as "fa-IR"; null while nothing listens. */
    listeningIn: () =>
      page.evaluate(() => (globalThis as Partial<Scripted>).dictationScript?.language ?? null),
  }
}

/** The pages that load from now on are those of a browser without speech recognition. */
export async function withoutRecogniser(page: Page): Promise<void> {
  await page.addInitScript(() => {
    Object.assign(globalThis, { SpeechRecognition: undefined, webkitSpeechRecognition: undefined })
  })
}
