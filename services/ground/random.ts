export interface Random {
  /** Letters and digits; long enough never to meet another one. */
  id(length?: number): string
  /** Clearly no name. People are told apart by its first and last three characters, too. */
  accountId(): string
  digits(length: number): string
}

/** Chance that a seed repeats, so that a failing run can be run again. Guards no secret. */
export function createRandom(seed: number): Random {
  let state = seed >>> 0
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const pick = (alphabet: string, length: number) =>
    Array.from({ length }, () => alphabet[Math.floor(next() * alphabet.length)]).join('')
  return {
    id: (length = 24) => pick('0123456789abcdefghijklmnopqrstuvwxyz', length),
    accountId: () => `${pick('abcdefghijklmnopqrstuvwxyz', 3)}_${pick('0123456789abcdef', 21)}`,
    digits: (length) => pick('0123456789', length),
  }
}
