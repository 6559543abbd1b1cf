import { base64ToBytes, bytesToBase64, randomBytes } from './pin.ts'

const PRODUCT_NAME = 'Quorel'
const ANSWER_TIMEOUT_MS = 60_000

/** Algorithm numbers of the COSE registry, the preferred one first. */
const ES256 = -7
const RS256 = -257

/** Whether this device can check its user by itself, by finger or face. */
export async function isPlatformAuthenticatorAvailable(): Promise<boolean> {
  try {
    // Old engines know passkeys, but not this question.
    const answer = await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable?.()
    return answer !== false
  } catch {
    return false
  }
}

/** The new passkey's id in Base64, or null when the device made none. Fails when it is refused. */
export async function registerAppLockPasskey(): Promise<string | null> {
  const credential = await navigator.credentials.create({
    publicKey: {
      challenge: randomBytes(32),
      rp: { name: PRODUCT_NAME },
      user: { id: randomBytes(16), name: 'quorel-app-lock', displayName: PRODUCT_NAME },
      pubKeyCredParams: [
        { type: 'public-key', alg: ES256 },
        { type: 'public-key', alg: RS256 },
      ],
      authenticatorSelection: {
        authenticatorAttachment: 'platform',
        userVerification: 'required',
        residentKey: 'discouraged',
      },
      timeout: ANSWER_TIMEOUT_MS,
    },
  })
  return credential
    ? bytesToBase64(new Uint8Array((credential as PublicKeyCredential).rawId))
    : null
}

/** Has the device check its user. Fails when it is refused. */
export async function assertAppLockPasskey(credentialId: string): Promise<boolean> {
  const credential = await navigator.credentials.get({
    publicKey: {
      challenge: randomBytes(32),
      allowCredentials: [{ type: 'public-key', id: base64ToBytes(credentialId) }],
      userVerification: 'required',
      timeout: ANSWER_TIMEOUT_MS,
    },
  })
  return credential !== null
}
