import { type ComponentType, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { Saved } from '#core/writes/create-writes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { SecondaryText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { HostListing } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { settleAnswers, typedAnswers, useListingForm } from './draft.ts'
import { FormSection } from './FormParts.tsx'
import {
  AboutFields,
  ExperienceFields,
  type FieldsProps,
  HandleFields,
  HomeFields,
  PriceFields,
  WhenFields,
  WhoFields,
} from './ListingSections.tsx'
import {
  fieldsOfListing,
  HOST_LISTING_DEFAULTS,
  hostFieldSection,
  type ListingAnswers,
  type ListingProblem,
  type ListingSection,
  listingWrite,
  validateHostListing,
} from './listing.ts'
import { HostVerificationSection } from './Verification.tsx'
import './texts.ts'

const SECTIONS = [
  ['whoIsHome', 'host.who.title', WhoFields],
  ['home', 'host.home.title', HomeFields],
  ['availability', 'host.when.title', WhenFields],
  ['experience', 'host.experience.title', ExperienceFields],
  ['handle', 'host.handle.title', HandleFields],
  ['price', 'host.price.title', PriceFields],
  ['about', 'host.about.title', AboutFields],
] as const satisfies [ListingSection, string, ComponentType<FieldsProps>][]

interface HostListingFormProps {
  onBack: () => void
  onViewMyPage?: () => void
}

export function HostListingForm({ onBack, onViewMyPage }: HostListingFormProps) {
  const { t } = useTranslation('lumeth')
  const uid = useAuthStore(({ userId }) => userId)
  const reading = useLoader(lumethKeys.ownListing, lumethApi.myHost, { once: true })
  const { data: saved } = reading
  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader title={t('host.title')} onBack={onBack} backLabel={t('host.back')} />
      <Loaded {...reading} lines={6} loading={t('list.loading')} failed={t('host.loadFailed')} />
      {saved !== undefined && (
        <>
          <Intro saved={saved} onViewMyPage={onViewMyPage} />
          <Editor saved={saved} />
        </>
      )}
      {saved && uid && <HostVerificationSection uid={uid} verified={saved.verified} />}
    </div>
  )
}

function Intro({ saved, onViewMyPage }: { saved: HostListing | null; onViewMyPage?: () => void }) {
  const { t } = useTranslation('lumeth')
  return (
    <Card className="flex flex-col items-start gap-3">
      <SecondaryText>{t('host.intro')}</SecondaryText>
      <div className="flex flex-wrap gap-1.5">
        <Badge>{t('host.selfDeclared')}</Badge>
        {saved && (
          <Badge
            tone={saved.complete ? 'sage' : 'neutral'}
            className="flex-initial rounded-field py-0.5 leading-snug"
          >
            {t(saved.complete ? 'host.complete' : 'host.incomplete')}
          </Badge>
        )}
      </div>
      {saved && onViewMyPage && (
        <AppButton size="sm" onClick={onViewMyPage}>
          {t('list.myPage')}
        </AppButton>
      )}
    </Card>
  )
}

function Editor({ saved }: { saved: HostListing | null }) {
  const { t } = useTranslation('lumeth')
  const [problems, setProblems] = useState<ListingProblem[]>([])
  /** The section in which the service has refused something. */
  const [refused, setRefused] = useState<ListingSection | null>(null)
  const sections = useRef<HTMLDivElement>(null)

  // The button that saves is screens away from most sections.
  function pointAt(name: ListingSection): void {
    const section = sections.current?.querySelector<HTMLElement>(`[data-section="${name}"]`)
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
    section?.focus({ preventScroll: true })
    section?.scrollIntoView({ block: 'center', behavior: isStill ? 'auto' : 'smooth' })
  }

  const take = ({ result, carries }: Saved<HostListing, ListingAnswers>) => {
    void keepAnswer(queryClient, lumethKeys.ownListing, result)
    settleAnswers(carries)
  }
  const saving = useWrite<HostListing, ListingAnswers>('host listing', {
    about: t('host.title'),
    failed: t('host.saveFailed'),
    onSaved(saved) {
      take(saved)
      toast.success(t('host.saved'))
    },
    onEarlier: take,
    holds: typedAnswers,
  })
  const { form, touched, edit } = useListingForm(
    saved ? fieldsOfListing(saved) : HOST_LISTING_DEFAULTS,
    saving,
  )

  function save(): Promise<void> | void {
    const found = validateHostListing(form)
    setProblems(found)
    const unread = sections.current?.querySelector<HTMLElement>('input[aria-invalid="true"]')
    if (unread) return unread.focus()
    if (found.length > 0)
      return void pointAt(found[0] === 'invalidHours' ? 'availability' : 'price')
    setRefused(null)
    const one = listingWrite(lumethApi, touched)
    return saving.write({
      ...one,
      send: (id) =>
        one.send(id).catch((failure) => {
          const section = hostFieldSection(failure)
          setRefused(section)
          if (section) pointAt(section)
          throw failure
        }),
      // The area's chips and the income row in the settings depend on the listing.
      refresh: () =>
        Promise.all([readAgain(lumethKeys.ownListing), readAgain(queryKeys.lumeth.myHost)]),
    })
  }

  return (
    <div ref={sections} className="flex flex-col gap-3">
      {SECTIONS.map(([name, title, Fields]) => (
        <FormSection key={name} name={name} title={t(title)} isInvalid={refused === name}>
          <Fields form={form} edit={edit} problems={problems} />
        </FormSection>
      ))}
      <ProblemNotice isUnsure={saving.isUnsure}>{saving.problem}</ProblemNotice>
      <AppButton variant="primary" size="lg" block busy={saving.isBusy} onClick={save}>
        {t(saving.isBusy ? 'host.saving' : 'host.save')}
      </AppButton>
    </div>
  )
}
