import { type QueryKey, useQuery, useQueryClient } from '@tanstack/react-query'
import { type ReactNode, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { careErrorText, careFailureText, toCareError } from '../api/errors.ts'
import type { CareInvite } from '../api/records.ts'

interface OpenInvitesListProps {
  queryKey: QueryKey
  load: () => Promise<CareInvite[]>
  cancel: (inviteId: string) => Promise<void>
  /** The reads that a code changes: one that is no longer open may have been used. */
  touches: QueryKey
  /** Called when a code is no longer open, for whatever reason. */
  onClosed?: (inviteId: string) => void
  describe: (invite: CareInvite) => ReactNode
  /** The code that stands above the list. */
  justMadeId?: string
  layout?: 'cards' | 'rows'
}

/** The codes of one side that nobody has used yet, each of which can be cancelled. */
export function OpenInvitesList({ queryKey, layout = 'cards', ...row }: OpenInvitesListProps) {
  const { t } = useTranslation('care')
  const id = useId()
  const { data, error, isPending, refetch } = useQuery({
    ...AT_ONCE,
    queryKey,
    queryFn: row.load,
  })
  if (isPending) return <Skeleton lines={2} aria-label={t('loading')} />

  const open = data?.filter(({ status }) => status === 'open') ?? []
  const groups = layout === 'rows' ? [open] : open.map((invite) => [invite])
  return (
    <>
      {error && (
        <ReadFailed message={careErrorText(t, toCareError(error).code)} onRetry={refetch} />
      )}
      {open.length > 0 && (
        <section aria-labelledby={id} className="mt-2 grid gap-2">
          <Eyebrow as="h2" id={id} className="mx-2">
            {t('invites.title')}
          </Eyebrow>
          {groups.map((invites) => (
            <ListGroup key={layout === 'rows' ? layout : invites[0]?.id}>
              {invites.map((invite) => (
                <InviteRow key={invite.id} invite={invite} {...row} />
              ))}
            </ListGroup>
          ))}
        </section>
      )}
    </>
  )
}

type InviteRowProps = Omit<OpenInvitesListProps, 'queryKey' | 'layout'> & { invite: CareInvite }

function InviteRow({ invite, describe, justMadeId, onClosed, ...codes }: InviteRowProps) {
  const { t, i18n } = useTranslation('care')
  const cache = useQueryClient()
  const captionId = useId()
  const at = (instant: string) => ({
    date: formatDayMonth(instant, i18n.language),
    time: formatTime(instant, i18n.language),
  })

  const cancelling = useWrite<'cancelled' | 'closed'>(`care code ${invite.id}`, {
    failed: (failure) => careFailureText(t, failure),
    onSaved({ result }) {
      if (result === 'cancelled') toast.success(t('invites.cancelled'))
      else toast(t('invites.alreadyClosed'))
      onClosed?.(invite.id)
    },
    hasNoPlace: true,
  })
  const cancel = () =>
    cancelling.write({
      carries: invite.id,
      second: 'nothing',
      send: () =>
        codes.cancel(invite.id).then(
          () => 'cancelled',
          (failure: unknown) => {
            if (toCareError(failure).code === 'CARE_INVITE_NOT_OPEN') return 'closed'
            throw failure
          },
        ),
      // Whether a code that is gone was cancelled by this, or used in the same moment, the list does not tell.
      find: async () => ((await codes.load()).some(({ id }) => id === invite.id) ? null : 'closed'),
      refresh: () => cache.invalidateQueries({ queryKey: codes.touches }),
    })

  return (
    <ListRow
      wrap
      className="py-3"
      title={describe(invite)}
      caption={
        <span id={captionId}>
          {invite.id === justMadeId
            ? t('invites.thisOne')
            : t('invites.made', at(invite.createdAt))}{' '}
          {t('invites.until', at(invite.expiresAt))}
        </span>
      }
      trailing={
        <AppButton
          variant="text"
          size="sm"
          busy={cancelling.isBusy}
          aria-describedby={captionId}
          onClick={() => void cancel()}
        >
          {t('invites.cancel')}
        </AppButton>
      }
    />
  )
}
