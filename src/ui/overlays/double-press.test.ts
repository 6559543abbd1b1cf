import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ignoreLatePress, ignoreStrayPresses } from './double-press.ts'
import { keepFocusTrail } from './focus-return.ts'

class FakeElement {
  attributes: Record<string, string> = {}
  textContent = ''
  control?: FakeElement
  readonly name: string
  readonly parentElement: FakeElement | null
  constructor(name: string, parentElement: FakeElement | null = null) {
    this.name = name
    this.parentElement = parentElement
  }
  closest = (selector: string): FakeElement | null =>
    selector.split(',').includes(this.name) ? this : (this.parentElement?.closest(selector) ?? null)
  matches = (selector: string) => selector === this.name
  getAttribute = (name: string) => this.attributes[name] ?? null
}

const page = { current: new EventTarget() }
beforeEach(() => {
  page.current = new EventTarget()
  ignoreStrayPresses(page.current as Document)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Sends an event. Tells whether anything but the page itself hears of it. */
function send(type: string, target: FakeElement, facts = {}): boolean {
  const event = new Event(type, { cancelable: true })
  const all = { target, timeStamp: 0, clientX: 0, clientY: 0, detail: 1, ...facts }
  for (const [name, value] of Object.entries(all)) Object.defineProperty(event, name, { value })
  page.current.dispatchEvent(event)
  return !event.cancelBubble
}

function press(target: FakeElement, facts = {}): boolean {
  const heard = ['pointerdown', 'pointerup', 'click'].map((type) => send(type, target, facts))
  expect(new Set(heard).size, 'all of a press, or nothing').toBe(1)
  return heard.includes(true)
}

const body = new FakeElement('main')
const row = () => new FakeElement('svg', new FakeElement('button', body))
const overlay = new FakeElement('div', body)
keepFocusTrail(overlay as unknown as Element, [])
const soon = { timeStamp: 200 }

test.each([
  ['the next row that slid under the finger', row(), soon, false],
  ['what lay behind the control', body, soon, false],
  ['a question', new FakeElement('button', overlay), soon, false],
  ['the dimming around it', new FakeElement('.qu-scrim', body), soon, false],
  ['a key beside it, further away than a finger slips', row(), { ...soon, clientX: 24 }, true],
  ['another control, unhurriedly', row(), { timeStamp: 300 }, true],
])('after a press on a control, one on %s', (_what, next, facts, counts) => {
  expect(press(row())).toBe(true)
  expect(press(next, facts)).toBe(counts)
})

test('a key presses without a pointer', () => {
  press(row())
  expect(send('click', row(), { ...soon, detail: 0 })).toBe(true)
})

describe('a key that presses', () => {
  const enter = (target: FakeElement, facts = {}) =>
    send('keydown', target, { key: 'Enter', repeat: false, ...facts })

  test.each([
    ['in haste', soon],
    ['for as long as it is held', { timeStamp: 900, repeat: true }],
  ])('presses nothing else %s', (_how, again) => {
    const end = row()
    enter(end)
    expect(enter(end, again)).toBe(true)
    expect(enter(row(), again)).toBe(false)
    expect(enter(new FakeElement('textarea', body), again)).toBe(false)
    expect(enter(row(), { timeStamp: 1200 })).toBe(true)
  })

  test('sends a form, and presses nothing that follows', () => {
    const field = new FakeElement('input', body)
    enter(field)
    send('beforeinput', field, { inputType: 'insertLineBreak' })
    expect(enter(row(), soon)).toBe(false)
  })

  test.each([
    ['another key', 'keydown', { key: 'Tab' }],
    ['a letter', 'beforeinput', {}],
  ])('after %s it is meant', (_what, type, facts) => {
    enter(row())
    send(type, body, facts)
    expect(enter(row(), soon)).toBe(true)
  })
})

test.each([
  ['Enter', 'textarea', soon, [false, false, true]],
  ['Enter', 'textarea', { timeStamp: 300 }, [false, true, true]],
  [' ', 'button', soon, [false, false, true]],
  [' ', 'textarea', soon, [true, true, true]],
])(
  'after an overlay that went by itself, %j presses no %s until it is meant',
  (key, name, again, heard) => {
    vi.useFakeTimers()
    vi.stubGlobal('addEventListener', page.current.addEventListener.bind(page.current))
    vi.stubGlobal('removeEventListener', page.current.removeEventListener.bind(page.current))
    ignoreLatePress()
    const behind = new FakeElement(name, body)
    const presses = [{}, again, { timeStamp: 900 }]
    expect(presses.map((facts) => send('keydown', behind, { key, ...facts }))).toEqual(heard)
  },
)

test('after a touch, a key is meant also where an overlay has just gone by itself', () => {
  vi.useFakeTimers()
  vi.stubGlobal('addEventListener', page.current.addEventListener.bind(page.current))
  vi.stubGlobal('removeEventListener', page.current.removeEventListener.bind(page.current))
  ignoreLatePress()
  send('pointerdown', row())
  expect(send('keydown', row(), { key: ' ' })).toBe(true)
})

test.each(['keydown', 'beforeinput'])(
  'whoever has typed since (%s) means the next press',
  (type) => {
    press(row())
    send(type, body)
    expect(press(row(), soon)).toBe(true)
  },
)

test('whoever has chosen a file since means the next press, and who ticked a box does not', () => {
  const field = new FakeElement('input', body)
  press(row())
  send('change', Object.assign(field, { type: 'checkbox' }))
  expect(press(row(), soon)).toBe(false)
  send('change', Object.assign(field, { type: 'file' }))
  expect(press(row(), soon)).toBe(true)
})

test('the same control may be pressed fast, and so may one that was missed', () => {
  const plus = row()
  expect(press(body)).toBe(true)
  for (const timeStamp of [100, 200, 300]) expect(press(plus, { timeStamp })).toBe(true)
  expect(press(row(), { timeStamp: 400 })).toBe(false)
})

test.each([
  ['text', { textContent: 'Pause' }],
  ['label', { attributes: { 'aria-label': 'Save edit' } }],
  ['state', { attributes: { 'aria-pressed': 'true' } }],
  ['choice', { attributes: { 'aria-checked': 'true' } }],
  ['list', { attributes: { 'aria-expanded': 'true' } }],
  ['thing', { attributes: { value: '2' } }],
])('a control with another %s would do something else', (_what, change) => {
  const control = new FakeElement('button', body)
  press(control)
  Object.assign(control, change)
  expect(press(control, soon)).toBe(false)
  expect(press(control, { timeStamp: 300 })).toBe(true)
})

test('a label stays while the text, such as a speed, is changed in haste', () => {
  const control = new FakeElement('button', body)
  control.attributes['aria-label'] = 'Speed'
  press(control)
  control.textContent = '1.5×'
  expect(press(control, soon)).toBe(true)
})

test('a label and its field are one control', () => {
  const label = new FakeElement('label', body)
  label.control = new FakeElement('input', body)
  expect(press(label)).toBe(true)
  expect(send('click', label.control)).toBe(true)
  expect(press(label, soon)).toBe(true)
})

test('a menu that opens at a touch leaves the click to the page, and chooses nothing for the second tap', () => {
  send('pointerdown', row())
  send('click', body)
  expect(press(row(), soon)).toBe(false)
})

test('a finger clicks what has come since it touched', () => {
  const first = row()
  press(first)
  send('pointerdown', first, soon)
  expect(send('click', row(), soon)).toBe(false)
})
