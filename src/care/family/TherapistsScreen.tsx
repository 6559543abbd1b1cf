/*
 * Shows who works with a child, and leads to the screens for entering a code, issuing one and
 * looking at one connection. The address decides which of them stands: `step` picks a flow,
 * `therapist` picks a connection, and with neither the list appears. The inner screens do not
 * navigate themselves but call back, and `go` turns that into new parameters. `TherapistsList`
 * reads the connections afresh and sorts them into active and past ones, with the open invites
 * below.
 */
import { KeyRound, QrCode, Stethoscope } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useSearchParams } from 'react-router'
import type { Person } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { formatLongDate } from '#ui/time/format.ts'
import { familyCareApi } from '../api/clients.ts'
import { careErrorText, toCareError } from '../api/errors.ts'
import { type CareChild, type CareConnection, careChildOf } from '../api/records.ts'
import { CareStep } from '../shared/CareStep.tsx'
import { OpenInvitesList } from '../shared/OpenInvitesList.tsx'
import { AcceptCodeFlow } from './AcceptCodeFlow.tsx'
import { CareVerifiedMark } from './CareVerifiedMark.tsx'
import { ConnectionDetail } from './ConnectionDetail.tsx'
import {
  careConnectionName,
  careConnectionSubtitle,
  useFamilyCareConnections,
} from './connections.ts'
import { IssueCodeFlow } from './IssueCodeFlow.tsx'
import '#care/texts.ts'

/** Sets parameters of the address, or with null takes them away. */
type Go = (changes: Partial<Record<'step' | 'therapist', string | null>>) => void

/** Who works with the child. The inner screens stand in the address, so that back walks them. */
export function TherapistsScreen({ person, onBack }: { person: Person; onBack: () => void }) {
  const [query, setQuery] = useSearchParams()
  const child = careChildOf(person)

  // Applies all changes in a single navigation. From `step=enter`, the changes { step: null,
  // therapist: '7' } lead to `therapist=7`. If the address already reads like that, the entry is
  // replaced instead of a new one being added.
  const go: Go = (changes) => {
    // A copy, so that the current parameters stay as they are and those not named in `changes` are
    // carried over.
    const next = new URLSearchParams(query)
    for (const [name, value] of Object.entries(changes)) {
      if (value === null) next.delete(name)
      else next.set(name, value)
    }
    // A second tap before the screen has changed must not add to the history.
    setQuery(next, { replace: location.search.slice(1) === next.toString() })
  }

  const step = query.get('step')
  // Takes away just the step; a `therapist` that is also in the address then comes into view.
  const endFlow = () => go({ step: null })
  // A step goes before a therapist when the address has both. A step with any other value is
  // passed over, and the list or the detail is shown.
  if (step === 'enter') {
    // Both parameters must change in one call. Two calls would each start from the same `query`,
    // and the second would bring the step back.
    const show = (therapist: string) => go({ step: null, therapist })
    return <AcceptCodeFlow child={child} onDone={endFlow} onShowConnection={show} />
  }
  if (step === 'issue') return <IssueCodeFlow child={child} onDone={endFlow} />
  const id = query.get('therapist')
  // A missing and an empty parameter both lead to the list.
  if (!id) return <TherapistsList child={child} go={go} onBack={onBack} />
  // The key gives each connection its own instance, so that a question left open about one
  // practitioner cannot turn into a question about another.
  return (
    <ConnectionDetail
      key={id}
      child={child}
      connectionId={id}
      onBack={() => go({ therapist: null })}
    />
  )
}

/**
 * The starting screen. It can show older rows and an error together: when a new read fails, what
 * was loaded before stays below the notice.
 */
function TherapistsList({ child, go, onBack }: { child: CareChild; go: Go; onBack: () => void }) {
  const { t } = useTranslation('care')
  // `fresh` applies the `staleTime` meant for reading on each showing, as a practitioner may have
  // used a code since the last visit.
  const { data, error, isPending, refetch } = useFamilyCareConnections(child.childRef, {
    fresh: true,
  })
  // Opened both by the button at the top and by the one in the empty state.
  const [isAdding, setAdding] = useState(false)
  // Without data both lists are empty, which alone does not mean that nobody is connected. The
  // empty state therefore also asks for data and for no error, so it never shows while loading or
  // after a failure.
  const active = data?.filter(({ status }) => status === 'active') ?? []
  // A connection that is neither active nor ended appears in neither group.
  const ended = data?.filter(({ status }) => status === 'ended') ?? []
  // Isolated because the name stands in the middle of translated sentences.
  const named = { child: isolated(child.displayName) }

  return (
    <CareStep
      title={t('family.title')}
      subtitle={<bdi>{child.displayName}</bdi>}
      intro={t('family.intro', named)}
      onBack={onBack}
      trailing={
        <AppButton variant="text" aria-haspopup="dialog" onClick={() => setAdding(true)}>
          {t('family.add')}
        </AppButton>
      }
    >
      {isPending && <Skeleton variant="row" aria-label={t('loading')} />}
      {error && (
        <ReadFailed message={careErrorText(t, toCareError(error).code)} onRetry={refetch} />
      )}
      {data && !error && active.length === 0 && (
        <Card padded={false}>
          <EmptyState
            icon={<Stethoscope />}
            title={t('family.emptyTitle', named)}
            body={t('family.emptyBody')}
            action={
              <AppButton variant="primary" size="lg" onClick={() => setAdding(true)}>
                {t('family.addTitle')}
              </AppButton>
            }
          />
        </Card>
      )}
      {active.length > 0 && (
        <ListGroup variant="list" caption={t('family.activeTitle')} className="mt-2">
          {active.map((one) => (
            <ActiveRow key={one.id} connection={one} onOpen={() => go({ therapist: one.id })} />
          ))}
        </ListGroup>
      )}
      {ended.length > 0 && (
        <ListGroup variant="list" caption={t('family.pastTitle')} className="mt-2">
          {ended.map((one) => (
            <PastRow key={one.id} connection={one} />
          ))}
        </ListGroup>
      )}
      <OpenInvitesList
        layout="rows"
        queryKey={queryKeys.care.familyInvites()}
        load={familyCareApi.openInvites}
        cancel={familyCareApi.cancel}
        touches={queryKeys.care.family}
        describe={({ childDisplayName }) =>
          t('invites.familyRow', { child: isolated(childDisplayName ?? child.displayName) })
        }
      />
      <ActionSheet
        open={isAdding}
        onOpenChange={setAdding}
        title={t('family.addTitle')}
        options={[
          {
            key: 'enter',
            icon: <KeyRound />,
            title: t('family.enterCode'),
            caption: t('family.addEnterCaption'),
            // The step replaces this list on the page, and `isAdding` goes with it; whoever comes
            // back finds the sheet closed.
            onSelect: () => go({ step: 'enter' }),
          },
          {
            key: 'issue',
            icon: <QrCode />,
            title: t('family.makeCode'),
            caption: t('family.addMakeCaption'),
            // The flow for issuing starts without an access in the address; what is chosen there
            // stays out of the history.
            onSelect: () => go({ step: 'issue' }),
          },
        ]}
      />
    </CareStep>
  )
}

/**
 * Opens the detail as a whole row. The level is part of the caption, so the family sees how far
 * the access goes without opening it.
 */
function ActiveRow({ connection, onOpen }: { connection: CareConnection; onOpen: () => void }) {
  const { t } = useTranslation('care')
  const { t: auth } = useTranslation('auth')
  // Falls back from the practitioner's name to the label the family gave, and then to a general
  // word, so the row is never without a title.
  const name = careConnectionName(t, connection)
  // Needs the texts of 'auth' as well, because the names of the professions come from there.
  const subtitle = careConnectionSubtitle(t, auth, connection)
  const level = t(`level.${connection.access.level}.title`)
  return (
    <ListRow
      wrap
      leading={<NameFace name={name} letters={1} />}
      title={<bdi>{name}</bdi>}
      caption={<DotJoined parts={[subtitle, level]} />}
      trailing={connection.practitioner?.verified && <CareVerifiedMark />}
      onClick={onOpen}
    />
  )
}

/**
 * Cannot be pressed, unlike an active row: the detail treats an ended connection as gone and would
 * have nothing to show.
 */
function PastRow({ connection }: { connection: CareConnection }) {
  const { t, i18n } = useTranslation('care')
  const { startedAt, endedAt, endReason } = connection
  const name = careConnectionName(t, connection)
  // Dates follow the language of the app. Without an end date a dash stands in its place, so the
  // period still reads as two ends.
  const period = t('family.period', {
    from: formatLongDate(startedAt, i18n.language),
    to: endedAt ? formatLongDate(endedAt, i18n.language) : '—',
  })
  return (
    <ListRow
      wrap
      leading={<NameFace name={name} letters={1} tone="neutral" />}
      title={<bdi>{name}</bdi>}
      caption={<DotJoined parts={[period, endReason && t(`family.endReason.${endReason}`)]} />}
    />
  )
}
