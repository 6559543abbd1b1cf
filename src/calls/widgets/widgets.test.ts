import { expect, test } from 'vitest'
import { clampPipPosition, pipCornerFor, pipCornerPosition } from './pip.ts'
import { rmsOfBytes, SpeakingGate } from './speaking-gate.ts'

const PHONE = { width: 390, height: 844 }
const VIEW = { width: 92, height: 128 }

test.each([
  [40, 100, false, 'top-start', { left: 16, top: 76 }],
  [40, 100, true, 'top-end', { left: 16, top: 76 }],
  [300, 422, false, 'bottom-end', { left: 282, top: 476 }],
  [300, 422, true, 'bottom-start', { left: 282, top: 476 }],
])('a view dropped at %i, %i (right to left: %s) goes to %s', (x, y, isRtl, corner, place) => {
  const nearest = pipCornerFor(x, y, PHONE, isRtl)
  expect(nearest).toBe(corner)
  expect(pipCornerPosition(nearest, PHONE, VIEW, isRtl)).toEqual(place)
})

test('on a phone on its side, a lower corner still lies below the bar', () => {
  expect(pipCornerPosition('bottom-end', { width: 740, height: 340 }, VIEW, false).top).toBe(76)
})

test('a view cannot be dragged off the screen, even one that is too small for it', () => {
  expect(clampPipPosition({ left: 999, top: -5 }, PHONE, VIEW)).toEqual({ left: 298, top: 0 })
  expect(clampPipPosition({ left: 9, top: 9 }, VIEW, PHONE)).toEqual({ left: 0, top: 0 })
})

test('loudness runs from silence to the full swing', () => {
  expect(rmsOfBytes(new Uint8Array())).toBe(0)
  expect(rmsOfBytes(Uint8Array.of(128, 128))).toBe(0)
  expect(rmsOfBytes(Uint8Array.of(0, 255))).toBeCloseTo(1, 1)
})

function gateInRoom() {
  const gate = new SpeakingGate({ smoothing: 1 })
  let now = 0
  const hear = (level: number, ms: number) => {
    for (const end = now + ms; now < end; now += 50) gate.update(level, now)
    return gate.isSpeaking
  }
  return { gate, hear }
}

test('speaking outlasts soft syllables and short pauses, and a long speech is not taken for noise', () => {
  const { gate, hear } = gateInRoom()
  expect(hear(0.018, 50)).toBe(false)
  expect(hear(0.3, 120_000)).toBe(true)
  expect(gate.threshold).toBeLessThan(0.03)
  expect(hear(0.018, 1000)).toBe(true)
  expect(hear(0, 550)).toBe(true)
  expect(hear(0, 50)).toBe(false)
})

test('a steady hum stops counting as speech', () => {
  const { hear } = gateInRoom()
  expect(hear(0.03, 100)).toBe(true)
  expect(hear(0.03, 60_000)).toBe(false)
})
