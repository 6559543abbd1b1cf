import { expect, it } from 'vitest'
import { runChat } from './testing/chat-run.ts'

const { CHAT_SEEDS = '4', CHAT_SEED } = process.env

/** `CHAT_SEEDS=50` runs more seeds; `CHAT_SEED=17` repeats one that failed. */
const seeds = CHAT_SEED
  ? [Number(CHAT_SEED)]
  : Array.from({ length: Number(CHAT_SEEDS) }, (_, index) => index + 1)

it.each(seeds)(
  'everybody ends with the same messages: seed %i',
  async (seed) => {
    expect(await runChat(seed)).toEqual([])
  },
  60_000,
)
