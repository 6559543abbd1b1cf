import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { PERSONA_HOMES, type Persona } from '#core/persona/model.ts'
import { getPersonaService } from '#core/persona/persona-service.ts'
import { toast } from '#ui/toast.ts'
import { switchFailureKey } from './switch-failure.ts'

/** Goes to the account's other home. A failure leaves the person where they are. */
export function usePersonaSwitch(onSwitched?: () => void) {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  const [switchingTo, setSwitchingTo] = useState<Persona | null>(null)

  const switchTo = async (persona: Persona) => {
    if (switchingTo) return
    setSwitchingTo(persona)
    try {
      await getPersonaService().switchTo(persona)
      onSwitched?.()
      await navigate(PERSONA_HOMES[persona], { replace: true })
    } catch (error) {
      toast.error(t(switchFailureKey(error)))
    } finally {
      setSwitchingTo(null)
    }
  }
  return { switchingTo, switchTo }
}
