import { Plus } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { PERSONAS } from '#core/persona/model.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { PersonaIcon } from './PersonaIcon.tsx'
import { usePersonaSwitch } from './use-persona-switch.ts'

interface PersonaSwitchListProps {
  /** The person is on their way to another page: whatever holds this list can close. */
  onSwitched?: () => void
  className?: string
}

/** The account's other home, and the role that it could still take on. */
export function PersonaSwitchList({ onSwitched, className }: PersonaSwitchListProps) {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  const { active, personas } = usePersonas()
  const { switchingTo, switchTo } = usePersonaSwitch(onSwitched)
  if (!featureFlags.skills() || personas.length === 0) return null

  const others = personas.filter((persona) => persona !== active)
  const missing = PERSONAS.filter((persona) => !personas.includes(persona))
  return (
    <ListGroup
      variant="list"
      caption={active && others.length > 0 ? t(`persona.youAreIn.${active}`) : undefined}
      className={className}
    >
      {others.map((persona) => (
        <ListRow
          key={persona}
          icon={persona === switchingTo ? <Spinner /> : <PersonaIcon persona={persona} />}
          title={t(`persona.goTo.${persona}`)}
          disabled={switchingTo !== null}
          aria-busy={persona === switchingTo || undefined}
          onClick={() => void switchTo(persona)}
        />
      ))}
      {missing.map((persona) => (
        <ListRow
          key={persona}
          icon={<Plus />}
          title={t(`persona.add.${persona}`)}
          chevron={false}
          disabled={switchingTo !== null}
          onClick={() => {
            onSwitched?.()
            void navigate('/account-setup/persona', { state: { add: persona } })
          }}
        />
      ))}
    </ListGroup>
  )
}
