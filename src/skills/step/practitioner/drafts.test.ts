import { createElement } from 'react'
import { renderToString } from 'react-dom/server'
import { expect, test } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { type Draft, useDraft } from './drafts.ts'

type Handle = ReturnType<typeof useDraft<Draft>>

function Form({ step, forms }: { step: string; forms: Handle[] }) {
  forms.push(useDraft<Draft>('note', { profileId: 'p', branch: 'b', nodeKey: step }, { text: '' }))
  return null
}

/** What a form can do to its draft; the form itself has gone by then. */
function formOf(step: string) {
  const forms: Handle[] = []
  renderToString(createElement(Form, { step, forms }))
  return forms[0]
}

test('words hold the page until each step is rid of its own, or the person signs out', () => {
  const [one, other] = [formOf('one'), formOf('other')]
  one?.change({ text: '  ' })
  expect(isPageHeld()).toBe(false)
  one?.change({ text: 'خوب بود' })
  other?.change({ text: 'هر روز' })
  other?.discard()
  expect(isPageHeld()).toBe(true)
  one?.discard()
  expect(isPageHeld()).toBe(false)

  other?.change({ text: 'هر روز' })
  signOutRegistry.runNow('stores')
  expect(isPageHeld()).toBe(false)
})
