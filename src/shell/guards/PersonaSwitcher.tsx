import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { switchFailureKey } from '#account/persona-switch/switch-failure.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import type { Persona } from '#core/persona/model.ts'
import { PersonaNotAvailableError } from '#core/persona/persona-errors.ts'
import { getPersonaService } from '#core/persona/persona-service.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { stripApcParam } from '#lib/app-path.ts'
import { toast } from '#ui/toast.ts'

/** Opens a link that wants the other persona: switches, once, and takes the wish off the address. */
export function PersonaSwitcher({ persona }: { persona: Persona }) {
  const { pathname, search, hash } = useLocation()
  const navigate = useNavigate()
  const { t } = useTranslation('auth')
  const isHeld = usePersonas().personas.includes(persona)
  const hasBegun = useRef(false)

  useEffect(() => {
    if (hasBegun.current) return
    hasBegun.current = true

    const open = async () => {
      const isSamePerson = samePersonCheck()
      try {
        await getPersonaService().switchTo(persona)
      } catch (error) {
        // Nobody else is led to where this link points.
        if (!isSamePerson()) return
        // Who has one home only is led there: the call or message of a notification may name the other.
        const lacksHome = !isHeld && error instanceof PersonaNotAvailableError
        if (!lacksHome) toast.error(t(switchFailureKey(error)))
      }
      await navigate({ pathname, search: stripApcParam(search), hash }, { replace: true })
    }
    void open()
  })

  return null
}
