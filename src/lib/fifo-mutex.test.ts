import { expect, it } from 'vitest'
import { FifoMutex } from './fifo-mutex.ts'

it('serves its holders in order, one at a time, whoever releases twice', async () => {
  const mutex = new FifoMutex()
  const releases: (() => void)[] = []
  for (const place of [0, 1, 2]) {
    void mutex.acquire().then((release) => {
      releases[place] = release
    })
  }
  const settled = () => new Promise((resolve) => setTimeout(resolve))

  await settled()
  expect(releases).toHaveLength(1)
  releases[0]?.()
  releases[0]?.()
  await settled()
  expect(releases).toHaveLength(2)
  releases[0]?.()
  await settled()
  expect(releases).toHaveLength(2)
  releases[1]?.()
  await settled()
  expect(releases).toHaveLength(3)
})
