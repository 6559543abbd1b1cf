import { MapPin, Phone } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { centreRequests } from '../drafts.ts'
import type { ClinicLogo, ClinicProfile } from './clinic-profile.ts'
import { CentreName } from './Parts.tsx'
import type { ClinicRelation } from './reads.ts'
import type { ClinicListing } from './records.ts'

interface ClinicCardProps {
  clinic: ClinicListing
  profile: ClinicProfile | undefined
  relation: ClinicRelation
  /** The sheet with the request to this centre is open. */
  isAsking: boolean
  onView(): void
  onAsk(): void
}

export function ClinicCard({
  clinic,
  profile,
  relation,
  isAsking,
  onView,
  onAsk,
}: ClinicCardProps) {
  const { t } = useTranslation('connections', { keyPrefix: 'find' })
  const name = profile?.displayName ?? clinic.name
  const icon = 'mt-1 size-4 flex-none'
  const canAsk = relation === 'none'
  // What was typed goes once the centre was asked, also from another device: no sheet is left to show it.
  const hasSheet = canAsk || isAsking
  useEffect(() => (hasSheet ? undefined : centreRequests.discard(clinic.id)), [hasSheet, clinic.id])
  return (
    <Card role="group" aria-label={name} className="flex flex-col gap-3">
      <div className="flex gap-3">
        <ClinicAvatar name={name} logo={profile?.logo} />
        <div className="flex min-w-0 flex-1 flex-col justify-center gap-0.5">
          <CentreName name={name}>
            {relation !== 'none' && <RelationBadge relation={relation} />}
          </CentreName>
          {profile?.about && (
            <p className="line-clamp-2 text-small text-text-secondary [unicode-bidi:plaintext]">
              <Dialled text={profile.about} />
            </p>
          )}
          {profile?.address && (
            <p className="flex gap-1.5 text-small text-text-muted">
              <MapPin aria-hidden="true" className={icon} />
              <bdi className="line-clamp-2">{profile.address}</bdi>
            </p>
          )}
          {profile?.contactPhone && (
            <p className="flex gap-1.5 text-small text-text-muted">
              <Phone aria-hidden="true" className={icon} />
              <bdi dir="ltr">{profile.contactPhone}</bdi>
            </p>
          )}
        </div>
      </div>
      <div className="flex flex-wrap gap-2">
        <AppButton size="sm" onClick={onView}>
          {t('view')}
        </AppButton>
        {canAsk && (
          <AppButton variant="text" size="sm" onClick={onAsk}>
            {t('request')}
          </AppButton>
        )}
      </div>
    </Card>
  )
}

export function RelationBadge({ relation }: { relation: ClinicRelation }) {
  const { t } = useTranslation('connections')
  if (relation === 'none') return <Badge>{t('clinic.onQuorel')}</Badge>
  return <Badge tone={relation === 'connected' ? 'sage' : 'warning'}>{t(`find.${relation}`)}</Badge>
}

interface ClinicAvatarProps {
  name: string
  logo?: ClinicLogo | null
  size?: 'md' | 'lg'
}

export function ClinicAvatar({ name, logo, size = 'md' }: ClinicAvatarProps) {
  const [failedUrl, setFailedUrl] = useState<string>()
  const [initial] = name.trim()
  return (
    <span
      aria-hidden="true"
      className={`grid flex-none place-items-center overflow-hidden rounded-field bg-sage-tint font-bold text-sage-text ${size === 'lg' ? 'size-16 text-title' : 'size-12 text-lead'}`}
    >
      {logo && logo.url !== failedUrl ? (
        <img
          alt=""
          loading="lazy"
          referrerPolicy="no-referrer"
          src={logo.url}
          className="size-full min-h-0 object-contain"
          onError={() => setFailedUrl(logo.url)}
        />
      ) : (
        initial
      )}
    </span>
  )
}
