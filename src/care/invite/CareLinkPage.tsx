import { KeyRound } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Navigate, useLocation, useNavigate, useParams } from 'react-router'
import { useIdentityMe } from '#core/cache/identity.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { PERSONA_HOMES, type Persona } from '#core/persona/model.ts'
import { PersonaNotAvailableError } from '#core/persona/persona-errors.ts'
import { getPersonaService } from '#core/persona/persona-service.ts'
import { lookUp } from '#lib/look-up.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { readCodeFromHash } from '../code.ts'
import { CARE_LINK_TARGETS, careLinkDestination } from './link.ts'
import '#care/texts.ts'

/** Brings the code of a link to the home in which it is entered. */
export function CareLinkPage() {
  const { t } = useTranslation('care')
  const { target = '' } = useParams()
  const code = readCodeFromHash(useLocation().hash)
  const active = usePersonas().active ?? 'guardian'
  const { isFetched, isPaused } = useIdentityMe()
  const wanted = lookUp(CARE_LINK_TARGETS, target)

  if (!wanted) return <Navigate to={PERSONA_HOMES[active]} replace />
  // A switch ends here as well: the persona changes with the token, before the account is read again.
  if (wanted === active) return <Navigate to={careLinkDestination(wanted, code)} replace />
  return (
    <main className="grid min-h-screen place-items-center px-gutter py-10">
      <Card className="w-full max-w-[26rem] p-6">
        {isFetched || isPaused ? (
          <OtherHome wanted={wanted} active={active} />
        ) : (
          <Skeleton aria-label={t('loading')} />
        )}
      </Card>
    </main>
  )
}

function OtherHome({ wanted, active }: { wanted: Persona; active: Persona }) {
  const { t } = useTranslation('care')
  const navigate = useNavigate()
  const { personas } = usePersonas()
  const { data: account } = useIdentityMe()
  // Of an account that could not be read, only the service knows which homes it has.
  const mayHold = !account || personas.includes(wanted)
  const [isSwitching, setSwitching] = useState(false)
  const [failure, setFailure] = useState<'switchNotYet' | 'switchFailed' | null>(null)

  async function switchHome() {
    setSwitching(true)
    setFailure(null)
    try {
      await getPersonaService().switchTo(wanted)
    } catch (error) {
      setFailure(error instanceof PersonaNotAvailableError ? 'switchNotYet' : 'switchFailed')
    } finally {
      setSwitching(false)
    }
  }

  return (
    <div className="flex flex-col items-center gap-3 text-center">
      <RowTile className="size-14 rounded-card [&_svg]:size-6">
        <KeyRound />
      </RowTile>
      <SectionTitle as="h1">{t(`link.for.${wanted}`)}</SectionTitle>
      <SecondaryText>{t(mayHold ? 'link.switchBody' : `link.notHeld.${wanted}`)}</SecondaryText>
      {failure && (
        <Notice tone="error" role="alert" className="w-full">
          {t(`link.${failure}`)}
        </Notice>
      )}
      <div className="mt-2 grid w-full gap-2">
        {mayHold && (
          <AppButton variant="brand" size="lg" busy={isSwitching} onClick={() => void switchHome()}>
            {t(`link.goTo.${wanted}`)}
          </AppButton>
        )}
        <AppButton
          size="lg"
          disabled={isSwitching}
          onClick={() => void navigate(PERSONA_HOMES[active], { replace: true })}
        >
          {t('link.stay')}
        </AppButton>
      </div>
    </div>
  )
}
