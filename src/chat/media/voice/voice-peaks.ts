import { onSignOut } from '#core/session/on-sign-out.ts'

export interface VoicePeaks {
  peaks: number[][]
  /** In seconds. */
  duration: number
}

const MOST_NOTES = 150

/** The shapes of the voice notes heard or seen lately, so that none is loaded just to be drawn again. */
const voicePeaksCache = new Map<string, VoicePeaks>()

/** What follows the question mark is the signature, which changes every few minutes. */
export const voiceFile = (address: string) => address.replace(/\?.*$/s, '')

export const knownPeaks = (address: string) => voicePeaksCache.get(voiceFile(address))

export function rememberPeaks(address: string, peaks: VoicePeaks): void {
  const [earliest] = voicePeaksCache.keys()
  if (voicePeaksCache.size >= MOST_NOTES && earliest) voicePeaksCache.delete(earliest)
  voicePeaksCache.set(voiceFile(address), peaks)
}

onSignOut('stores', () => voicePeaksCache.clear())
