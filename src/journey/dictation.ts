type DictationFailureKind =
  | 'permission-denied'
  | 'no-microphone'
  | 'language-unsupported'
  | 'no-speech'
  | 'failed'
  | 'unsupported'

/** Only the first call counts, be it of `stop` or of `abort`. */
export interface DictationHandle {
  /** Ends the listening; the final text follows. */
  stop(): void
  /** Ends the listening; no text follows. */
  abort(): void
}

interface DictationCallbacks {
  /** All that was heard so far, not only what is new. */
  onInterim(text: string): void
  onFinal(text: string): void
  onFailure(kind: DictationFailureKind): void
}

type Results = ArrayLike<ArrayLike<{ transcript: string }> & { isFinal: boolean }>

/** What we use of the browser's speech recognition. */
interface Recogniser {
  lang: string
  continuous: boolean
  interimResults: boolean
  maxAlternatives: number
  onresult: ((event: { results: Results }) => void) | null
  onerror: ((event: { error: string }) => void) | null
  onend: (() => void) | null
  start(): void
  stop(): void
  abort(): void
}

function platformRecogniser() {
  const platform = globalThis as unknown as Record<string, (new () => Recogniser) | undefined>
  return platform.SpeechRecognition ?? platform.webkitSpeechRecognition
}

export const dictationSupported = () => platformRecogniser() !== undefined

const speechLanguageFor = (language: string) => (language === 'fa' ? 'fa-IR' : 'en-GB')

function dictationFailureKind(error: string): DictationFailureKind {
  switch (error) {
    case 'not-allowed':
    case 'service-not-allowed':
      return 'permission-denied'
    case 'audio-capture':
      return 'no-microphone'
    case 'language-not-supported':
      return 'language-unsupported'
    case 'no-speech':
      return 'no-speech'
    default:
      return 'failed'
  }
}

const continuesPhrase = (phrase: string, beginning: string) =>
  phrase === beginning || phrase.startsWith(`${beginning} `)

/** Some phones repeat all that was said in each new result, others send only the new words. */
function mergeTranscriptSegment(segments: string[], segment: string): string[] {
  const last = segments[segments.length - 1]
  if (last === undefined) return [segment]
  if (continuesPhrase(last, segment)) return segments
  if (continuesPhrase(segment, segments.join(' '))) return [segment]
  return [...(continuesPhrase(segment, last) ? segments.slice(0, -1) : segments), segment]
}

/** `final` is what is certain; `text` adds what may still change. */
function mergeTranscripts(results: Results): { final: string; text: string } {
  const merged = (isFinal: boolean) =>
    Array.from(results)
      .filter((result) => result.isFinal === isFinal)
      .map((result) => result[0]?.transcript.trim() ?? '')
      .filter(Boolean)
      .reduce(mergeTranscriptSegment, [])
      .join(' ')
  const final = merged(true)
  const interim = merged(false)
  return { final, text: continuesPhrase(interim, final) ? interim : `${final} ${interim}`.trim() }
}

/** Listens until it is stopped. Ends in one final text or one failure; null when it could not begin. */
export function startDictation(
  language: string,
  { onInterim, onFinal, onFailure }: DictationCallbacks,
): DictationHandle | null {
  const Platform = platformRecogniser()
  if (!Platform) {
    onFailure('unsupported')
    return null
  }

  const recogniser = new Platform()
  recogniser.lang = speechLanguageFor(language)
  recogniser.continuous = true
  recogniser.interimResults = true
  recogniser.maxAlternatives = 1

  let finalText = ''
  const stopHearing = () => {
    recogniser.onresult = recogniser.onerror = recogniser.onend = null
  }
  recogniser.onresult = ({ results }) => {
    const { final, text } = mergeTranscripts(results)
    finalText = final
    onInterim(text)
  }
  recogniser.onerror = ({ error }) => {
    stopHearing()
    onFailure(dictationFailureKind(error))
  }
  recogniser.onend = () => onFinal(finalText)

  try {
    recogniser.start()
  } catch {
    onFailure('failed')
    return null
  }

  let ended = false
  const firstOnly = (end: () => void) => () => {
    if (ended) return
    ended = true
    end()
  }
  return {
    stop: firstOnly(() => recogniser.stop()),
    abort: firstOnly(() => {
      // Browsers answer an abort with an error, which is nobody's failure.
      stopHearing()
      recogniser.abort()
    }),
  }
}
