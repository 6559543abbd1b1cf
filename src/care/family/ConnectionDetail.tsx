/*
 * Shows what one connection allows a practitioner and lets the family end it. `ConnectionDetail`
 * looks the connection up by id in the cached list of the child's connections, so loading, failure
 * and a vanished connection each have their own page. Ending goes through `DisconnectSheet`: it
 * asks first, sends the revocation, then resets the family's lists and may lead back. `AccessRows`
 * only reads, and opens a sheet that explains the levels.
 */
import { CalendarDays, Check, Eye, Route, Tag } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatLongDate } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { familyCareApi } from '../api/clients.ts'
import { careErrorText, careFailureText, toCareError } from '../api/errors.ts'
import { CARE_LEVELS, type CareChild, type CareConnection, type CareLevel } from '../api/records.ts'
import { useAccessSummary } from '../shared/access-summary.ts'
import { CareStep } from '../shared/CareStep.tsx'
import { endConnection } from '../shared/care-writes.ts'
import { CareVerifiedMark } from './CareVerifiedMark.tsx'
import {
  careConnectionName,
  careConnectionSubtitle,
  forgetFamilyCare,
  keepsAccessWithout,
  useFamilyCareConnections,
} from './connections.ts'

interface ConnectionDetailProps {
  child: CareChild
  /**
   * Comes from the address, so it may name a connection that has ended or does not exist.
   */
  connectionId: string
  onBack: () => void
}

/** The access that one practitioner has, and the way to end it. */
export function ConnectionDetail({ child, connectionId, onBack }: ConnectionDetailProps) {
  const { t } = useTranslation('care')
  const { t: auth } = useTranslation('auth')
  // Shares its cache entry with the list of therapists, but does not ask for `fresh`, so it leaves
  // out the `staleTime` that the list sets.
  const { data, error, isFetching, refetch } = useFamilyCareConnections(child.childRef)
  const [isAsking, setAsking] = useState(false)
  // An ended connection counts as not found, even though the list still returns it.
  const connection = data?.find(({ id, status }) => id === connectionId && status !== 'ended')

  // The order of the cases matters. "Gone" is said only when no read is running and none has
  // failed, because until then a missing connection proves nothing. If the connection is found in
  // data from an earlier read, the detail is shown even when a newer read has failed.
  if (!connection) {
    return (
      <CareStep title={<span aria-busy={isFetching}>{t('family.title')}</span>} onBack={onBack}>
        {isFetching ? (
          <Skeleton aria-label={t('loading')} />
        ) : error ? (
          // The practitioner may well still have access.
          <ReadFailed message={careErrorText(t, toCareError(error).code)} onRetry={refetch} />
        ) : (
          <>
            <Notice>{t('detail.gone')}</Notice>
            <AppButton onClick={onBack}>{t('detail.toList')}</AppButton>
          </>
        )}
      </CareStep>
    )
  }

  const name = careConnectionName(t, connection)
  // Empty when there is neither a label nor a profession; it is then passed on as undefined, so
  // that the step gets no blank subtitle.
  const subtitle = careConnectionSubtitle(t, auth, connection)
  // For use inside translated sentences, hence isolated; the title shows the plain name in a `bdi`
  // instead.
  const names = { name: isolated(name), child: isolated(child.displayName) }
  return (
    <CareStep title={<bdi>{name}</bdi>} subtitle={subtitle || undefined} onBack={onBack}>
      {connection.practitioner?.verified && <CareVerifiedMark className="self-start" />}
      <AccessRows connection={connection} />
      <AppButton variant="danger" size="lg" className="mt-2" onClick={() => setAsking(true)}>
        {t('family.disconnect')}
      </AppButton>
      {isAsking && (
        <DisconnectSheet
          connection={connection}
          names={names}
          keepsAccess={keepsAccessWithout(connection, data)}
          onClose={() => setAsking(false)}
          onEnded={onBack}
        />
      )}
    </CareStep>
  )
}

interface DisconnectSheetProps {
  connection: CareConnection
  names: { name: string; child: string }
  /**
   * Another active connection of the same practitioner remains, so the first point of the question
   * has to say something else.
   */
  keepsAccess: boolean
  onClose: () => void
  /**
   * Leaves the whole detail, whereas `onClose` puts away just this question.
   */
  onEnded: () => void
}

function DisconnectSheet(props: DisconnectSheetProps) {
  const { connection, names, keepsAccess, onClose, onEnded } = props
  const { t } = useTranslation('care')
  const { id, childRef } = connection
  // The name of the write contains the connection's id, so that ending one connection is told
  // apart from ending another.
  const ending = useWrite<true>(`care connection ${id}`, {
    failed: (failure) => careFailureText(t, failure),
    onSaved({ isWanted }) {
      // Not awaited: the message and the way back do not wait for the lists to be read again. The
      // reset empties them at once, so the ended connection cannot be shown as active meanwhile.
      void forgetFamilyCare()
      toast.success(t('family.disconnected'))
      // The lists are reset and the message shown in any case; only the way back depends on
      // `isWanted`.
      if (isWanted) onEnded()
    },
  })
  const end = () =>
    ending.write({
      carries: id,
      second: 'nothing',
      send: () => endConnection(() => familyCareApi.revoke(id)),
      // Asks the server rather than the cache whether the ending took effect. It did if no
      // connection with this id is active: for id 7, an entry with status 'ended' gives true, as
      // does a list without 7, while an active 7 gives false.
      async find() {
        const all = await familyCareApi.connections(childRef)
        return !all.some((one) => one.id === id && one.status === 'active')
      },
    })
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      title={t('disconnect.title', names)}
      points={[
        t(`disconnect.${keepsAccess ? 'keepsOther' : 'point1'}`, names),
        t('disconnect.point2'),
        t('disconnect.point3'),
      ]}
      confirmLabel={t('disconnect.confirm')}
      cancelLabel={t('disconnect.keep')}
      busy={ending.isStill}
      error={ending.problem}
      isUnsure={ending.isUnsure}
      onConfirm={() => void end()}
    />
  )
}

/**
 * The row for the label is left out when there is none. Only the level can be pressed, as it alone
 * has something more to explain.
 */
function AccessRows({ connection: { access, startedAt } }: { connection: CareConnection }) {
  const { t, i18n } = useTranslation('care')
  const { branches } = useAccessSummary(access)
  const [showsLevels, setShowsLevels] = useState(false)
  return (
    <>
      <ListGroup variant="list" caption={t('detail.accessTitle')}>
        <ListRow
          icon={<Eye />}
          title={t('detail.level')}
          caption={t(`level.${access.level}.title`)}
          aria-haspopup="dialog"
          onClick={() => setShowsLevels(true)}
        />
        <ListRow wrap icon={<Route />} title={t('detail.branches')} caption={branches} />
        {access.label && (
          <ListRow
            wrap
            icon={<Tag />}
            title={t('detail.label')}
            caption={<bdi>{access.label}</bdi>}
          />
        )}
        <ListRow
          icon={<CalendarDays />}
          title={t('detail.since')}
          caption={formatLongDate(startedAt, i18n.language)}
        />
      </ListGroup>
      {showsLevels && <CareLevelSheet level={access.level} onClose={() => setShowsLevels(false)} />}
    </>
  )
}

/** Explains the levels; none can be chosen. */
function CareLevelSheet({ level: current, onClose }: { level: CareLevel; onClose: () => void }) {
  const { t } = useTranslation('care')
  // `aria-current` is undefined rather than false on the other rows: React would write false out
  // as an attribute, and the tint, which asks only whether the attribute is there, would colour
  // every row.
  return (
    <DetailSheet title={t('detail.levelSheetTitle')} onClose={onClose}>
      {/* Takes the focus, or the keyboard could not scroll a sheet in which nothing can be pressed. */}
      <ListGroup role="list" tabIndex={0} className="-outline-offset-2">
        {CARE_LEVELS.map((level) => (
          <ListRow
            key={level}
            wrap
            role="listitem"
            aria-current={level === current || undefined}
            className="aria-[current]:bg-sage-tint"
            title={t(`level.${level}.title`)}
            caption={t(`level.${level}.body`)}
            trailing={level === current && <Check aria-hidden="true" className="text-sage-text" />}
          />
        ))}
      </ListGroup>
      <MutedText className="mt-4">{t('detail.levelNote')}</MutedText>
    </DetailSheet>
  )
}
