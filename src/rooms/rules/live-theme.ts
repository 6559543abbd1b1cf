/** A stage is dark whatever the theme. `page` and `sheet` turn the kit's own colours dark too. */
export const liveTheme = {
  page: 'qu-live',
  panel: 'bg-live-panel text-live-text',
  pill: 'bg-live-pill text-live-text shadow-[inset_0_0_0_1px_var(--qu-live-hairline)]',
  pillHover: 'transition-colors hover:bg-live-pill-hover',
  hairline: 'border-live-hairline',
  sub: 'text-live-sub',
  micro: 'text-live-micro',
  dangerText: 'text-live-danger-text',
  dangerBg: 'bg-live-danger-tint',
  speakingRing: 'shadow-[0_0_0_2px_var(--qu-live-speaking)]',
  sheet: 'qu-live border-t border-live-hairline !bg-live-panel',
}

export const LIVE_ROLE_LABELS = {
  company: 'liveV2.roleCompany',
  host: 'liveV2.roleHost',
  cohost: 'liveV2.roleCohost',
  moderator: 'liveV2.roleModerator',
  speaker: 'liveV2.roleSpeaker',
} as const
