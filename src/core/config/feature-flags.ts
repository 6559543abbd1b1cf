import { runtimeConfig } from './runtime-config.ts'

/** What this deployment offers. The answers never change while the page lives. */
export const featureFlags = {
  lumeth: () => runtimeConfig.lumethEnabled,
  assistantShell: () => runtimeConfig.assistantShellEnabled,
  rooms: () => runtimeConfig.roomsEnabled,
  familyMembers: () => runtimeConfig.familyMembersEnabled,
  /** Where skills are on, practitioners are admitted too. */
  skills: () => runtimeConfig.skillsIntegrationEnabled && runtimeConfig.skillsApiBaseUrl !== '',
}

export type ShellSwitches = Pick<typeof featureFlags, 'skills' | 'assistantShell'>

/** Whether the guardian's home is a shell with tabs, as the practitioner's always is. */
export function isAssistantShell(on: ShellSwitches = featureFlags): boolean {
  return on.skills() && on.assistantShell()
}
