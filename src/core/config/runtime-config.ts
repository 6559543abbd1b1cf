import { deploymentFile, keepDeploymentFile } from './deployment-file.ts'
import { isNativeShell } from './platform.ts'
import { hostOf, profile, withoutTrailingSlashes } from './profile.ts'

/** Where the services live and what is switched on: the deployment's file, the build, the profile. */
export interface RuntimeConfig {
  apiBaseUrl: string
  authBaseUrl: string
  uploaderBaseUrl: string
  notificationBaseUrl: string
  journeyApiBaseUrl: string
  planApiBaseUrl: string
  clinicApiBaseUrl: string
  financeApiBaseUrl: string
  familybotApiBaseUrl: string
  chatV2SocketUrl: string
  skillsApiBaseUrl: string
  showDevOtp: boolean
  lumethEnabled: boolean
  assistantShellEnabled: boolean
  roomsEnabled: boolean
  familyMembersEnabled: boolean
  skillsIntegrationEnabled: boolean
}

type Values = Readonly<Record<string, unknown>>

/** `apiBaseUrl` is called `API_BASE_URL` in a build's environment. */
const buildSettingName = (key: string) => key.replace(/[A-Z]/g, (c) => `_${c}`).toUpperCase()

const isOn = (value: unknown) =>
  value === true || (typeof value === 'string' && value.trim().toLowerCase() === 'true')

/** For `familyMembersEnabled`, which takes no other spelling: deployments may rely on that. */
const isStrictlyOn = (value: unknown) => value === true || value === 'true'

function resolveRuntimeConfig(file: Values, build: Values): RuntimeConfig {
  const { apiBases } = profile
  const inShell = isNativeShell()
  const pageOrigin = globalThis.location?.origin ?? ''
  const pageHost = hostOf(pageOrigin)

  // The shell serves the page from a host of its own: an address there leads nowhere.
  const usable = (value: unknown): string | null => {
    const address = typeof value === 'string' ? value.trim() : ''
    if (!address) return null
    if (inShell && pageHost !== null && hostOf(address) === pageHost) return null
    return withoutTrailingSlashes(address)
  }

  const defaultsApply = !inShell || (pageHost !== null && pageHost === hostOf(apiBases.app))
  const given = (key: string) => usable(file[key]) ?? usable(build[buildSettingName(key)])
  const byDefault = (value: string) => (defaultsApply ? usable(value) : null) ?? ''
  const address = (key: string, otherwise = '') => given(key) ?? byDefault(otherwise)

  // A browser reaches these two through the page's own origin.
  const sameOrigin = (key: string, path: string, otherwise: string) =>
    given(key) ?? (!inShell && pageOrigin ? `${pageOrigin}${path}` : byDefault(otherwise))

  const on = (key: string, test = isOn) => test(file[key]) || test(build[buildSettingName(key)])

  return {
    apiBaseUrl: address('apiBaseUrl', apiBases.api),
    authBaseUrl: address('authBaseUrl', apiBases.auth),
    uploaderBaseUrl: address('uploaderBaseUrl', apiBases.uploader),
    notificationBaseUrl: address('notificationBaseUrl', apiBases.notification),
    journeyApiBaseUrl: address('journeyApiBaseUrl', apiBases.journey),
    planApiBaseUrl: address('planApiBaseUrl', apiBases.plan),
    clinicApiBaseUrl: address('clinicApiBaseUrl', apiBases.clinic),
    financeApiBaseUrl: sameOrigin('financeApiBaseUrl', '/api/finance', apiBases.finance),
    familybotApiBaseUrl: sameOrigin('familybotApiBaseUrl', '/api/familybot', apiBases.familybot),
    chatV2SocketUrl: address('chatV2SocketUrl'),
    skillsApiBaseUrl: address('skillsApiBaseUrl', apiBases.skills),
    showDevOtp: on('showDevOtp'),
    lumethEnabled: on('lumethEnabled'),
    assistantShellEnabled: on('assistantShellEnabled'),
    roomsEnabled: on('roomsEnabled'),
    familyMembersEnabled: on('familyMembersEnabled', isStrictlyOn),
    skillsIntegrationEnabled: on('skillsIntegrationEnabled'),
  }
}

const REQUIRED = ['apiBaseUrl', 'authBaseUrl', 'uploaderBaseUrl'] as const

/** Settings that the client cannot start without, but lacks. A template's ".invalid" means "fill me in". */
export function missingConfigKeys(config: RuntimeConfig): string[] {
  return REQUIRED.filter((key) => !config[key] || hostOf(config[key])?.endsWith('.invalid'))
}

/** Resolved when the application loads; a new file takes effect on the next load. */
export const runtimeConfig: Readonly<RuntimeConfig> = resolveRuntimeConfig(
  deploymentFile(),
  typeof __BUILD_SETTINGS__ === 'object' ? __BUILD_SETTINGS__ : {},
)
if (missingConfigKeys(runtimeConfig).length === 0) keepDeploymentFile()

export const {
  apiBaseUrl,
  authBaseUrl,
  uploaderBaseUrl,
  notificationBaseUrl,
  clinicApiBaseUrl,
  financeApiBaseUrl,
  familybotApiBaseUrl,
  skillsApiBaseUrl,
  showDevOtp,
} = runtimeConfig

export const journeyApiBaseUrl = runtimeConfig.journeyApiBaseUrl || apiBaseUrl
export const planApiBaseUrl = runtimeConfig.planApiBaseUrl || apiBaseUrl
export const chatV2SocketUrl = runtimeConfig.chatV2SocketUrl || `${apiBaseUrl}/chat-v2`
