import { expect, test } from 'vitest'
import { searchWithModal, searchWithoutModal } from './url-modal.ts'

test('opening and closing an overlay leave the other parameters alone', () => {
  const own = { mediaUrl: 'https://a.example/?x=1&y=2', mediaType: 'image', mediaId: null }
  const open = searchWithModal('?from=list&mediaId=old', 'media-preview', own)
  const params = new URLSearchParams(open)
  expect(params.get('mediaUrl')).toBe(own.mediaUrl)
  expect(params.has('mediaId')).toBe(false)
  expect(searchWithoutModal(`${open}&messageId=m1`, 'media-preview')).toBe(
    '?from=list&messageId=m1',
  )
})

test('an overlay closes only itself', () => {
  expect(searchWithoutModal('?modal=comments&messageId=m1', 'media-preview')).toBeNull()
})
