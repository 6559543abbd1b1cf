export interface WritingSituation {
  needsConsent: boolean
  hasLeft: boolean
  isCareOver: boolean
  /** For now, by whoever leads the room. */
  isPaused: boolean
  commentsDisabled: boolean
  isAdminOnlyForMe: boolean
  blockedByMe: boolean
}

const BARS = [
  ['needsConsent', 'consent'],
  ['hasLeft', 'left'],
  ['isCareOver', 'careOver'],
  ['isPaused', 'paused'],
  ['commentsDisabled', 'commentsOff'],
  ['isAdminOnlyForMe', 'adminOnly'],
  ['blockedByMe', 'blocked'],
] as const satisfies readonly (readonly [keyof WritingSituation, string])[]

export type ComposerBar = (typeof BARS)[number][1]

/** What stands where somebody would write, and says why they cannot. */
export function composerBar(situation: WritingSituation): ComposerBar | null {
  return BARS.find(([reason]) => situation[reason])?.[1] ?? null
}

/** Only messages are left to the admins of a group: its members may still comment on them. */
export const mayComment = (bar: ComposerBar | null) => bar === null || bar === 'adminOnly'
