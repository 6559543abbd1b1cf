import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { NewPerson } from '#account/child/records.ts'
import { invalidateIdentityMe } from '#core/cache/identity.ts'
import { getPendingLegal } from '#core/legal/consent.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { apcForPersona, PERSONA_HOMES, type Persona, personaStateOf } from '#core/persona/model.ts'
import { authApi, currentAccessToken, isFamilyToken } from '#core/session/page-session.ts'
import { useWrite } from '#ui/use-write.ts'
import { hasPractice, type JoinRequest, joinAs, openAccount } from './join.ts'
import { type JoinFailure, type JoinMode, joinFailure, joinProblem } from './persona-failures.ts'

interface Attempt {
  request: JoinRequest
  child: NewPerson | null
}

/** Sends the last step of joining, and knows what became of it. */
export function useJoin(mode: JoinMode, birthDate: string | undefined) {
  const { t } = useTranslation(['auth', 'common'])
  const navigate = useNavigate()
  const { active, personas } = usePersonas()
  const joining = useWrite<unknown, Attempt>('joining', {
    failed: (error) => t(joinProblem(joinFailure(error, mode))),
    onSaved({ carries, isWanted }) {
      // An account that opens takes the screens of the registration away.
      if (!isWanted && mode !== 'registration') return
      const { persona } = carries.request
      const isOpen = isFamilyToken() === (persona === 'guardian')
      // The entrance of that home opens it for whoever has only been found to have the persona.
      const wish = isOpen ? '' : `?apc=${apcForPersona(persona)}`
      void navigate(PERSONA_HOMES[persona] + wish, { replace: true })
    },
  })
  /** What the sheet of the terms has to say of a refusal. */
  const [said, setSaid] = useState<'setup2.serverMsg' | 'terms.refusedAgain' | null>(null)
  /** The versions that the last attempt has accepted. */
  const [sentLegal, setSentLegal] = useState(getPendingLegal)
  /** The persona that was joined already, though the account has not been read again since. */
  const joined = useRef<Persona>(undefined)

  function submit(attempt: Attempt): void {
    const { request, child } = attempt
    const { persona } = request
    const isRegistration = mode === 'registration'
    const isHeld = personas.includes(persona) || joined.current === persona
    setSaid(null)
    setSentLegal(getPendingLegal())
    void joining.write({
      carries: attempt,
      second: 'nothing',
      send: () =>
        isRegistration
          ? openAccount(request, child)
          : joinAs(request, {
              isFurther: mode === 'add',
              isHeld,
              isActive: persona === (active ?? 'guardian'),
              birthDate,
              onHeld() {
                joined.current = persona
              },
            }),
      find: isRegistration || isHeld ? undefined : () => isJoined(request),
      refresh: isRegistration ? undefined : invalidateIdentityMe,
    })
  }

  /** Whether the account has the persona as it was asked for, though nobody has answered so. */
  async function isJoined(request: JoinRequest): Promise<boolean> {
    const { persona } = request
    if (joined.current === persona) return false
    const account = await authApi.getMe(currentAccessToken() ?? '')
    const { personas } = personaStateOf(account, undefined)
    return personas.includes(persona) && hasPractice(account, request)
  }

  const refusal = joining.failure ? joinFailure(joining.failure, mode) : null
  const failure: JoinFailure | null = said ? { kind: 'said', text: said } : refusal
  const attempt = joining.carries
  return {
    isBusy: joining.isStill,
    isUnsure: refusal !== null && joinProblem(refusal) === 'common:write.unsure',
    failure: failure?.kind === 'terms' ? null : failure,
    submit,
    clearFailure() {
      setSaid(null)
      joining.discard()
    },
    /** The terms to accept before the same can be sent again. */
    terms: failure?.kind === 'terms' &&
      attempt && {
        versions: sentLegal,
        accept: () => submit(attempt),
        close(text: typeof said = null) {
          joining.discard()
          setSaid(text)
        },
      },
  }
}
