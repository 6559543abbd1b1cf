import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { saveProfile } from '#account/avatar/save-profile.ts'
import { LicenseSheet } from '#account/licence/LicenseSheet.tsx'
import {
  isLicenseVerified,
  licenseErrorKey,
  type PractitionerVerification,
} from '#account/licence/licence.ts'
import {
  normaliseSpecialty,
  PRACTITIONER_SPECIALTIES,
  type Specialty,
  specialtyLabel,
} from '#account/licence/specialties.ts'
import { invalidateIdentityMe } from '#core/cache/identity.ts'
import { practitionerLicenseErrorOf } from '#core/persona/persona-errors.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'

interface PractitionerDetailsSheetProps extends SheetProps {
  profession: string | null | undefined
  verification: PractitionerVerification | null
}

/** Where a number is needed, the profession changes only together with it. */
export function PractitionerDetailsSheet(props: PractitionerDetailsSheetProps) {
  const { profession, verification, ...sheet } = props
  if (isLicenseVerified(verification)) return null
  if (!verification?.required) {
    return <SpecialtySheet {...sheet} current={normaliseSpecialty(profession)} />
  }
  return (
    sheet.open && (
      <LicenseSheet
        profession={profession}
        verification={verification}
        onClose={() => sheet.onOpenChange(false)}
      />
    )
  )
}

function SpecialtySheet({ current, ...sheet }: SheetProps & { current: Specialty | null }) {
  const { t } = useTranslation('settings')
  const { t: auth } = useTranslation('auth')
  const { busy: isSaving, alone } = useOneAtATime()

  async function choose(profession: Specialty) {
    const { token } = useAuthStore.getState()
    if (!token) return
    if (profession === current) return sheet.onOpenChange(false)
    const isSamePerson = samePersonCheck()
    try {
      await saveProfile(token, { profession })
      if (isSamePerson()) toast.success(t('specialty.savedToast'))
      sheet.onOpenChange(false)
    } catch (failure) {
      if (!isSamePerson()) return
      const refusal = practitionerLicenseErrorOf(failure)
      if (refusal) void invalidateIdentityMe()
      toast.error(refusal ? auth(licenseErrorKey(refusal.code)) : t('specialty.saveFailed'))
    }
  }

  // Buttons, not radios: an arrow key would save every specialty that it passes.
  return (
    <SettingsSheet {...sheet} title={t('specialty.row')} note={t('specialty.intro')}>
      <ListGroup className={isSaving ? 'opacity-50' : undefined}>
        {PRACTITIONER_SPECIALTIES.map((key) => (
          <ListRow
            key={key}
            aria-pressed={key === current}
            aria-disabled={isSaving}
            title={specialtyLabel(auth, key)}
            trailing={key === current && <Check aria-hidden="true" className="text-sage-text" />}
            chevron={false}
            className={key === current ? 'bg-sage-tint hover:bg-sage-tint' : undefined}
            onClick={() => void alone(() => choose(key))}
          />
        ))}
      </ListGroup>
    </SettingsSheet>
  )
}
