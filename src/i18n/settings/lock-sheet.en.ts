/** Setting the app lock up. */
export default {
  p8b: {
    alMasterSub: 'Ask for a PIN when opening Quorel',
    alBiometric: 'Unlock with Face ID / fingerprint',
    alBiometricSub: "Uses your device's own check — the PIN stays as backup",
    alAutoLabel: 'Lock after leaving the app',
    alImmediately: 'Immediately',
    al1min: 'After 1 minute',
    al5min: 'After 5 minutes',
    alChangePin: 'Change PIN',
    alWhy:
      'This app can hold sensitive care information. The lock protects it if someone else uses your phone; forgotten PINs are reset by signing in again with your phone number.',
    alPinCurrent: 'Enter your current PIN',
    alPin1: 'Choose a 4-digit PIN',
    alPin2: 'Enter it once more',
    alMismatch: "The PINs didn't match — start again.",
    alOnToast: 'App lock is on',
    alOffToast: 'App lock is off',
    alCancel: 'Cancel',
  },
} as const
