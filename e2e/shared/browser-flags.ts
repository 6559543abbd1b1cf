/** Nothing that a browser does by itself needs the network, or disturbs a journey. */
export const QUIET = [
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-sync',
  '--no-first-run',
  '--no-pings',
]

/** Each window would load its address bar's popups as pages of their own: a fifth of a whole run. */
const ADDRESS_BAR = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'WebUIOmniboxFullPopup']

/** Only the last such flag counts, so what the test tool switches off for pages is named again. */
const OFF_FOR_THE_TOOL = [
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
]

export const LEAN = [`--disable-features=${[...ADDRESS_BAR, ...OFF_FOR_THE_TOOL]}`]

/** Everybody has a camera, a microphone and a screen to share, and may call this machine. */
export const FAKE_DEVICES = [
  // Two cameras, so that there is one to change to.
  '--use-fake-device-for-media-stream=device-count=2',
  '--auto-select-desktop-capture-source=Entire screen',
  '--allow-loopback-in-peer-connection',
]

/** And lets every page use them: permissions read "granted", so nothing is explained first. */
export const FAKE_MEDIA = [...FAKE_DEVICES, '--use-fake-ui-for-media-stream']
