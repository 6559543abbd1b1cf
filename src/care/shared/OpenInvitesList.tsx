import { type QueryKey, useQuery, useQueryClient } from '@tanstack/react-query'
import { type ReactNode, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { samePersonCheck } from '#core/session/same-person.ts'
import { AT_ONCE } from '#journey/reads-and-writes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { careErrorText, toCareError } from '../api/errors.ts'
import type { CareInvite } from '../api/records.ts'
import { CareFailure } from './CareStep.tsx'

interface OpenInvitesListProps {
  queryKey: QueryKey
  load: () => Promise<CareInvite[]>
  cancel: (inviteId: string) => Promise<void>
  describe: (invite: CareInvite) => ReactNode
  /** The code that stands above the list. */
  justMadeId?: string
  layout?: 'cards' | 'rows'
}

/** The codes of one side that nobody has used yet, each of which can be cancelled. */
export function OpenInvitesList({ load, layout = 'cards', ...row }: OpenInvitesListProps) {
  const { t } = useTranslation('care')
  const id = useId()
  const { data, error, isPending, refetch } = useQuery({
    ...AT_ONCE,
    queryKey: row.queryKey,
    queryFn: load,
  })
  if (isPending) return <Skeleton lines={2} aria-label={t('loading')} />

  const open = data?.filter(({ status }) => status === 'open') ?? []
  const groups = layout === 'rows' ? [open] : open.map((invite) => [invite])
  return (
    <>
      {error && <CareFailure code={toCareError(error).code} onRetry={refetch} />}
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

type InviteRowProps = Omit<OpenInvitesListProps, 'load' | 'layout'> & { invite: CareInvite }

function InviteRow({ invite, queryKey, cancel, describe, justMadeId }: InviteRowProps) {
  const { t, i18n } = useTranslation('care')
  const cache = useQueryClient()
  const captionId = useId()
  const [isBusy, setBusy] = useState(false)
  const at = (instant: string) => ({
    date: formatDayMonth(instant, i18n.language),
    time: formatTime(instant, i18n.language),
  })

  async function cancelThis() {
    const isSamePerson = samePersonCheck()
    setBusy(true)
    const refusal = await cancel(invite.id).then(() => null, toCareError)
    if (!isSamePerson()) return
    if (!refusal) toast.success(t('invites.cancelled'))
    else if (refusal.code === 'CARE_INVITE_NOT_OPEN') toast(t('invites.alreadyClosed'))
    else toast.error(careErrorText(t, refusal.code))
    await cache.invalidateQueries({ queryKey })
    setBusy(false)
  }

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
          className="-me-2"
          busy={isBusy}
          aria-describedby={captionId}
          onClick={() => void cancelThis()}
        >
          {t('invites.cancel')}
        </AppButton>
      }
    />
  )
}
