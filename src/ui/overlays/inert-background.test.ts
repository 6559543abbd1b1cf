import { beforeEach, expect, test, vi } from 'vitest'
import { collectInertSiblings } from './inert-background.ts'

/** A tree with attributes; "live" marks what is read aloud. */
class FakeElement {
  parentElement: FakeElement | null = null
  readonly children: FakeElement[] = []
  readonly attributes: Map<string, string>
  constructor(attributes: Record<string, string> = {}, ...children: FakeElement[]) {
    this.attributes = new Map(Object.entries(attributes))
    this.append(...children)
  }
  append(...children: FakeElement[]) {
    this.children.push(...children)
    for (const child of children) child.parentElement = this
  }
  matches = (selector: string) => selector.includes('aria-live') && this.attributes.has('aria-live')
  querySelector = (selector: string): FakeElement | undefined =>
    this.children.find((child) => child.matches(selector) || child.querySelector(selector))
  getAttribute = (name: string) => this.attributes.get(name) ?? null
  setAttribute = (name: string, value: string) => this.attributes.set(name, value)
  removeAttribute = (name: string) => this.attributes.delete(name)
}

const hideAround = (element: FakeElement) => collectInertSiblings(element as unknown as Element)
const isDead = (element: FakeElement) => element.attributes.has('inert')

const body = { current: new FakeElement() }
beforeEach(() => {
  body.current = new FakeElement()
  vi.stubGlobal('document', {
    get body() {
      return body.current
    },
  })
})

test.each([
  { first: 'the lower', order: [0, 1] },
  { first: 'the upper', order: [1, 0] },
])('the page is alive again when $first of two overlays goes first', ({ order }) => {
  const page = new FakeElement({ 'aria-hidden': 'false' })
  const lower = new FakeElement()
  const upper = new FakeElement()
  body.current.append(page, lower, upper)
  const releases = [hideAround(lower), hideAround(upper)]
  expect([page, lower, upper].map(isDead)).toEqual([true, true, false])

  releases[order[0] as number]?.()
  releases[order[0] as number]?.()
  expect(isDead(page)).toBe(true)
  releases[order[1] as number]?.()
  expect([page, lower, upper].map(isDead)).toEqual([false, false, false])
  expect(page.getAttribute('aria-hidden')).toBe('false')
})

test('live regions stay readable, and what lies beside them does not', () => {
  const announcer = new FakeElement({ 'aria-live': 'polite' })
  const screen = new FakeElement()
  const page = new FakeElement({}, screen, announcer)
  const viewer = new FakeElement()
  body.current.append(page, viewer)
  const release = hideAround(viewer)
  expect([page, screen, announcer].map(isDead)).toEqual([false, true, false])
  release()
  expect(isDead(screen)).toBe(false)
})

test('what opens above an overlay stays in reach when a third one has come and gone', () => {
  const page = new FakeElement()
  const viewer = new FakeElement()
  body.current.append(page, viewer)
  const release = hideAround(viewer)
  const sheet = new FakeElement()
  const lock = new FakeElement()
  body.current.append(sheet, lock)
  const unlock = hideAround(lock)
  expect(isDead(sheet)).toBe(true)
  unlock()
  expect([page, sheet].map(isDead)).toEqual([true, false])
  release()
})

test('a dialog that closed meanwhile leaves nothing hidden for ever', () => {
  const page = new FakeElement({ 'aria-hidden': 'true' })
  const lock = new FakeElement()
  body.current.append(page, lock)
  const unlock = hideAround(lock)
  page.removeAttribute('aria-hidden')
  unlock()
  expect(page.getAttribute('aria-hidden')).toBeNull()
})
