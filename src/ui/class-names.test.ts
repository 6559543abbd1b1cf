import postcss from 'postcss'
import tailwind from 'tailwindcss'
import { expect, test } from 'vitest'
import config from '../../tailwind.config.ts'
import { mergeClassNames } from './class-names.ts'

test.each([
  { own: 'px-4 py-2', given: 'px-2', left: 'py-2 px-2' },
  { own: 'p-4', given: 'p-gutter', left: 'p-gutter' },
  { own: 'min-h-tap', given: 'min-h-9', left: 'min-h-9' },
  { own: 'rounded-card', given: 'rounded-sheet', left: 'rounded-sheet' },
  { own: 'shadow-card', given: 'shadow-none', left: 'shadow-none' },
  { own: 'z-overlay', given: 'z-float', left: 'z-float' },
  // A size and a colour begin alike, and are no conflict.
  { own: 'text-small text-text', given: 'text-error-text', left: 'text-small text-error-text' },
  { own: 'text-small text-text', given: 'text-micro', left: 'text-text text-micro' },
  { own: 'border border-hairline', given: 'border-error', left: 'border border-error' },
])('"$own" with "$given" is "$left"', ({ own, given, left }) => {
  expect(mergeClassNames(own, [null, { hidden: false }, given])).toBe(left)
})

test('the merge knows every utility of the kit', async () => {
  const content = ['./src/ui/**/*.tsx']
  const { css } = await postcss([tailwind({ ...config, content })]).process('@tailwind utilities', {
    from: undefined,
  })
  const utilities = [...css.matchAll(/^ *\.((?:\\.|[\w-])+)/gm)]
    .map(([, name = '']) => name.replace(/\\(.)/g, '$1'))
    // Marks set nothing, and "filter" is only a word of the code.
    .filter((name) => !/^(group|peer|filter)\b/.test(name))
  expect(utilities.length).toBeGreaterThan(100)
  // Of two that set the same, one is left.
  expect(utilities.filter((name) => mergeClassNames(name, name) !== name)).toEqual([])
})
