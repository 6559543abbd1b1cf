import { expect, it } from 'vitest'
import { attachmentSource } from './attachment-sources.ts'

it('knows its sources by key, and fails loudly for any other', () => {
  expect(attachmentSource('recordVideo')).toMatchObject({ accept: 'video/*', multiple: false })
  expect(() => attachmentSource('fax')).toThrow('unknown attachment source: fax')
})
