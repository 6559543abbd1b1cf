/** How far an arrow key goes, as a share of the whole. */
const KEY_STEP = 0.05
const RATES = [1, 1.5, 2]

/** The place in the sound that a press on its waveform means; it begins where the language does. */
export function seekRatioAt(
  x: number,
  box: { left: number; right: number; width: number },
  isRtl: boolean,
): number | null {
  if (box.width <= 0) return null
  const ratio = (isRtl ? box.right - x : x - box.left) / box.width
  return ratio >= 0 && ratio <= 1 ? ratio : null
}

/** The place in the sound after an arrow key. The left arrow goes back in every language. */
export function seekRatioAfterKey(key: string, position: number, duration: number): number | null {
  const step = { ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP }[key]
  if (!step || duration <= 0) return null
  return Math.min(1, Math.max(0, position / duration + step))
}

export function nextRate(rate: number): number {
  return RATES[(RATES.indexOf(rate) + 1) % RATES.length] ?? 1
}
