import { useQuery } from '@tanstack/react-query'
import { AtSign, Globe, Mail, MapPin, Phone } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryKeys } from '#core/cache/query-keys.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { useOpening } from '#ui/screen/use-opening.ts'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { ClinicAvatar, RelationBadge } from './ClinicCard.tsx'
import { ClinicRequestSheet } from './ClinicRequestSheet.tsx'
import { clinicDirectoryApi } from './clinic-directory-api.ts'
import type { ClinicProfile } from './clinic-profile.ts'
import { ReadState } from './Parts.tsx'
import { listingsQuery, PROFILE_READ, useClinicRelation } from './reads.ts'
import type { ClinicListing } from './records.ts'

export function ClinicProfileView({ clinicId }: { clinicId: string }) {
  const { t } = useTranslation('connections', { keyPrefix: 'clinic' })
  const navigate = useNavigate()
  const read = useQuery(listingsQuery(''))
  const listing = read.data?.find(({ id }) => id === clinicId)
  if (listing) return <ListedCentre listing={listing} />
  if (!read.isSuccess) return <ReadState read={read} error={t('error')} lines={4} />
  return (
    <Card className="flex flex-col gap-2">
      <SectionTitle>{t('unavailableTitle')}</SectionTitle>
      <SecondaryText>{t('unavailableBody')}</SecondaryText>
      <AppButton className="mt-2" onClick={() => void navigate('/settings/connections')}>
        {t('backToConnections')}
      </AppButton>
    </Card>
  )
}

const CONNECT_BODIES = {
  connected: 'clinic.connectedBody',
  requested: 'clinic.requestedBody',
  none: 'clinic.connectBody',
} as const

function ListedCentre({ listing }: { listing: ClinicListing }) {
  const { t } = useTranslation('connections')
  const [isAsking, setAsking] = useState(false)
  const relation = useClinicRelation()(listing.id)
  const { data: profile, isLoading } = useQuery({
    ...PROFILE_READ,
    queryKey: queryKeys.family.clinicProfile(listing.id),
    queryFn: () => clinicDirectoryApi.profileOf(listing.id),
  })
  // The facts make the card higher: late ones stand below the button.
  const { isOpen, opening } = useOpening(listing.id, isLoading, !isLoading)
  const isLate = opening?.value === true
  const name = profile?.displayName ?? listing.name
  const facts = isLoading ? (
    <Skeleton aria-label={t('loading')} />
  ) : (
    <ProfileFacts profile={profile ?? {}} />
  )
  const close = () => setAsking(false)
  return (
    <>
      <Card className="flex flex-col gap-4 [overflow-wrap:anywhere]">
        <div className="flex items-center gap-3">
          <ClinicAvatar name={name} logo={profile?.logo} size="lg" />
          <div className="flex min-w-0 flex-col items-start gap-1">
            <SectionTitle>
              <bdi>{name}</bdi>
            </SectionTitle>
            <RelationBadge relation={relation} />
          </div>
        </div>
        {!isLate && facts}
      </Card>
      {isOpen && (
        <Section title={t('clinic.connectTitle')}>
          <Card className="flex flex-col gap-3">
            <SecondaryText>{t(CONNECT_BODIES[relation])}</SecondaryText>
            {relation === 'none' && (
              <AppButton variant="primary" size="lg" block onClick={() => setAsking(true)}>
                {t('find.request')}
              </AppButton>
            )}
          </Card>
        </Section>
      )}
      {isLate && <Card className="flex flex-col gap-4 [overflow-wrap:anywhere]">{facts}</Card>}
      {isAsking && <ClinicRequestSheet clinic={listing} onClose={close} onSent={close} />}
    </>
  )
}

function ProfileFacts({ profile }: { profile: Partial<ClinicProfile> }) {
  const { t } = useTranslation('connections', { keyPrefix: 'clinic' })
  const { about, address, contactPhone: phone, contactEmail: email } = profile
  const { website, websiteHref, instagram } = profile
  const hasContact = address || phone || email || website || instagram
  if (!about && !hasContact) return <MutedText>{t('noProfile')}</MutedText>
  return (
    <>
      {about && <WrittenText>{about}</WrittenText>}
      {hasContact && (
        <ul className="flex flex-col gap-3 border-t border-hairline pt-4">
          {address && <ClinicContactRow icon={<MapPin />} label={t('address')} value={address} />}
          {phone && (
            <ClinicContactRow
              icon={<Phone />}
              label={t('phone')}
              value={phone}
              href={`tel:${normalizeDigits(phone).replace(/[^\d+]/g, '')}`}
            />
          )}
          {email && (
            <ClinicContactRow
              icon={<Mail />}
              label={t('email')}
              value={email}
              // A "?" would begin further recipients, or a letter that is written already.
              href={`mailto:${email.replace(/[?&#%,]/g, encodeURIComponent)}`}
            />
          )}
          {website && websiteHref && (
            <ClinicContactRow
              icon={<Globe />}
              label={t('website')}
              value={website.replace(/^https?:\/\//i, '')}
              href={websiteHref}
            />
          )}
          {instagram && (
            <ClinicContactRow
              icon={<AtSign />}
              label={t('instagram')}
              value={`@${instagram}`}
              href={`https://www.instagram.com/${instagram}`}
            />
          )}
        </ul>
      )}
    </>
  )
}

interface ClinicContactRowProps {
  icon: ReactNode
  label: string
  value: string
  href?: string
}

function ClinicContactRow({ icon, label, value, href }: ClinicContactRowProps) {
  const isPage = href?.startsWith('http')
  return (
    <li className="relative flex items-center gap-3">
      <RowTile>{icon}</RowTile>
      <div className="min-w-0">
        <MutedText>{label}</MutedText>
        {href ? (
          <a
            href={href}
            dir="ltr"
            {...(isPage && { target: '_blank', rel: 'noopener noreferrer' })}
            className="font-medium text-teal before:absolute before:inset-0 hover:underline"
          >
            {value}
          </a>
        ) : (
          <bdi>{value}</bdi>
        )}
      </div>
    </li>
  )
}
