import { runtimeConfig } from './runtime-config.ts'

/** What this deployment offers. The answers never change while the page lives. */
export const featureFlags = {
  lumeth: () => runtimeConfig.lumethEnabled,
  assistantShell: () => runtimeConfig.assistantShellEnabled,
  rooms: () => runtimeConfig.roomsEnabled,
  familyMembers: () => runtimeConfig.familyMembersEnabled,
  /** Also admits practitioners. */
  skills: () => runtimeConfig.skillsIntegrationEnabled && runtimeConfig.skillsApiBaseUrl !== '',
}
