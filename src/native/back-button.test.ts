import { expect, test } from 'vitest'
import { type BackSnapshot, decideBackStep } from './back-button.ts'

const tabs = [
  { key: 'clients', to: '/practitioner' },
  { key: 'tasks', to: '/practitioner/tasks' },
]
const onTasks = { pathname: '/practitioner/tasks', search: '', tabs }

test.each<[Partial<BackSnapshot>, string, string?]>([
  [{ keyboardOpen: true, overlayOpen: true }, 'close-keyboard'],
  [{ overlayOpen: true }, 'close-overlay'],
  [{ search: '?task=1' }, 'screen-back'],
  [{ pathname: '/practitioner/tasks/1' }, 'screen-back'],
  [{ pathname: '/practitioner/tasks//', search: '?' }, 'first-tab', '/practitioner'],
  [{ firstTabLocation: '/practitioner/clients/1' }, 'first-tab', '/practitioner/clients/1'],
  [{ pathname: '/practitioner' }, 'exit'],
  [{ pathname: '/', search: '?x=1' }, 'exit'],
  [{ pathname: '/login/', tabs: undefined }, 'exit'],
  [{ pathname: '/legal/terms', tabs: [] }, 'screen-back'],
])('back with %j: %s', (page, step, to) => {
  const snapshot = { ...onTasks, keyboardOpen: false, overlayOpen: false, ...page }
  expect(decideBackStep(snapshot)).toEqual({ step, to })
})
