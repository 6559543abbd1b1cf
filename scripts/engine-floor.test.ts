import { expect, test } from 'vitest'
import { inspectScript, inspectStyle } from './engine-floor.ts'

test.each([
  ['a?.b; ({ ...c })', 2020],
  ['class A { b = 1; #c; static d() {} }', 2021],
  ['class A { static { b() } }', 2022],
  ['class A { #b; has(c) { return #b in c } }', 2022],
  ['/(?<=a)b/.test(c)', 2023],
  ['async function a() { await import("./b.js") }', 0],
])('the newest syntax of %s is from %i', (code, year) => {
  expect(Math.max(0, ...inspectScript(code).syntax.values())).toBe(year)
})

test.each([
  ['Object.hasOwn(a, "b"); list.at(-1)', ['Object.hasOwn', 'at']],
  ['map.values().filter(a); Object.values(map).filter(a)', ['Iterator.filter']],
  ['typeof structuredClone === "function" ? structuredClone(a) : b(a)', []],
  ['"checkVisibility" in a && a.checkVisibility(); b.throwIfAborted?.()', []],
])('%s calls %j unasked', (code, names) => {
  expect([...inspectScript(code).builtIns]).toEqual(names)
})

test.each([
  ['@layer base { a { color: red } }', ['@layer']],
  ['a { &:hover { color: red } }', ['nesting (&:hover)']],
  ['@media print { a:has(b) { color: color-mix(in srgb, red, blue) } }', [':has', 'color-mix(']],
  ['a { height: 100vh; height: 100dvh }', []],
  ['a { height: 100dvh }', ['height: 100dvh']],
  ['a { --h: 100vh; --h: 100dvh; }', ['--h: 100dvh']],
  ['@supports (height: 100dvh) { a { --h: 100dvh } }', []],
  ['@keyframes turn { to { transform: rotate(1turn) } }', []],
])('%s has %j', (css, names) => {
  expect([...inspectStyle(css)]).toEqual(names)
})
