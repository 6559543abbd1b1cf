import { Check, FileUp } from 'lucide-react'
import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { statusOf } from '#core/http/failure.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { formatDayMonth, localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import {
  bytesToMegabytes,
  reportUploadFailure,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { HostVerification, VerifiedBadges } from '../api/records.ts'
import { LoadError } from '../parts/LoadError.tsx'
import { useAction } from '../use-action.ts'
import { useFilePicker } from './FormParts.tsx'
import { checkHostFile, HOST_UPLOAD_MAX_BYTES, uploadHostDocument } from './upload.ts'
import { type HostDocument, IDENTITY_DOCUMENTS, standingOf } from './verifications.ts'

const CONFLICT = 409

export function HostVerificationSection(props: { uid: string; verified: VerifiedBadges }) {
  const { t } = useTranslation('lumeth')
  // Like the listing, which grants the badge: read alone, an approval would show as "unverified".
  const { state, put, reload } = useLoader(lumethApi.verifications, [], { once: true })
  const all = state.status === 'ready' ? state.data : []

  function onSubmitted(sent: HostVerification): void {
    // Should the read fail, the documents must not be asked for again.
    put([sent, ...all])
    void reload({ quiet: true })
  }

  return (
    <section className="mt-3 flex flex-col gap-3">
      <SectionTitle>{t('verify.title')}</SectionTitle>
      <Notice>{t('verify.intro')}</Notice>
      {(state.status === 'error' || (state.status === 'ready' && state.stale)) && (
        <LoadError message={t('verify.listFailed')} onRetry={() => reload({ quiet: true })} />
      )}
      {state.status === 'loading' ? (
        <Skeleton variant="card" lines={2} aria-label={t('list.loading')} />
      ) : (
        (['identity', 'credential'] as const).map((kind) => (
          <VerificationBlock
            key={kind}
            uid={props.uid}
            kind={kind}
            title={t(`verify.${kind}`)}
            body={t(`verify.${kind}Body`)}
            docs={kind === 'identity' ? IDENTITY_DOCUMENTS : ['credential']}
            granted={props.verified[kind]}
            {...standingOf(all, kind)}
            onSubmitted={onSubmitted}
            onOutdated={() => reload({ quiet: true })}
          />
        ))
      )}
    </section>
  )
}

interface VerificationBlockProps {
  uid: string
  kind: HostVerification['kind']
  title: string
  body: string
  docs: readonly HostDocument[]
  granted: boolean
  pending: HostVerification | null
  latest: HostVerification | null
  onSubmitted: (sent: HostVerification) => void
  /** Is over when the verifications have been read again. */
  onOutdated: () => Promise<void>
}

function VerificationBlock(props: VerificationBlockProps) {
  const { uid, kind, title, body, docs, granted, pending, latest, onSubmitted, onOutdated } = props
  const { t, i18n } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const titleId = useId()
  const [files, setFiles] = useState<Partial<Record<HostDocument, File>>>({})
  const [result, setResult] = useState<'sent' | UploadFailure | null>(null)
  const { busy, run } = useAction()
  const chosen = docs.flatMap((doc) => files[doc] ?? [])
  const isWhole = chosen.length === docs.length
  const isOpen = !granted && !pending
  const isBegun = isOpen && chosen.length > 0
  useEffect(() => (isBegun ? holdPage() : undefined), [isBegun])

  const textOf = ({ cause }: UploadFailure) =>
    uploadFailureText(common, cause, { tooLarge: t('verify.tooLarge'), type: t('verify.badType') })

  const submit = () =>
    run(async ({ checked, isSamePerson, isWanted }) => {
      setResult(null)
      try {
        // No identity card is sent for a request that its third file would stop.
        chosen.forEach(checkHostFile)
        const documentRefs: string[] = []
        for (const file of chosen) {
          documentRefs.push((await uploadHostDocument(file, uid)).attachmentId)
          if (!isSamePerson()) return
        }
        const outcome = await checked(
          () => lumethApi.submitVerification(kind, documentRefs),
          async () => standingOf(await lumethApi.verifications(), kind).pending,
        )
        if (outcome.kind !== 'saved') {
          // Staff may have them already, from another device.
          if (statusOf(outcome.failure) === CONFLICT) await onOutdated()
          throw toUploadStepError('record', outcome.failure)
        }
        setFiles({})
        setResult('sent')
        onSubmitted(outcome.result)
      } catch (error) {
        if (!isSamePerson()) return
        const failure = reportUploadFailure('host-verification', error)
        if (isWanted()) setResult(failure)
        else toast.error(textOf(failure))
      }
    })

  const mb = localizeDigits(bytesToMegabytes(HOST_UPLOAD_MAX_BYTES), i18n.language)
  return (
    <Card role="group" aria-labelledby={titleId} className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-2">
        <SectionTitle as="h3" id={titleId} className="text-body">
          {title}
        </SectionTitle>
        <StateBadge {...props} />
      </div>
      {isOpen && latest?.state === 'rejected' && (
        <Notice tone="warning">
          <DotJoined
            parts={[
              t('verify.state.rejected'),
              latest.decidedAt && formatDayMonth(latest.decidedAt, i18n.language),
              latest.reason && t('verify.reason', { reason: isolated(latest.reason) }),
            ]}
          />
        </Notice>
      )}
      {isOpen && (
        <>
          <MutedText>{body}</MutedText>
          <div className="-mx-4 divide-y divide-hairline border-y border-hairline">
            {docs.map((doc) => (
              <DocumentRow
                key={doc}
                name={t(`verify.doc.${doc}`)}
                isChosen={doc in files}
                disabled={busy}
                onPick={(file) => setFiles((now) => ({ ...now, [doc]: file }))}
              />
            ))}
          </div>
          <div>
            <MutedText>{common('upload.limits.photosOrPdf', { mb })}</MutedText>
            {docs.length > 1 && !isWhole && <MutedText>{t('verify.needAll')}</MutedText>}
          </div>
          <AppButton variant="brand" disabled={!isWhole} busy={busy} onClick={submit}>
            {t(busy ? 'verify.submitting' : 'verify.submit')}
          </AppButton>
        </>
      )}
      {result === 'sent' && (
        <Notice tone="sage" role="status">
          {t('verify.submitted')}
        </Notice>
      )}
      {isOpen && result && result !== 'sent' && (
        <Notice tone="error" role="alert">
          {textOf(result)}
          <UploadFailureRef failure={result} className="text-inherit" />
        </Notice>
      )}
    </Card>
  )
}

function StateBadge({ granted, pending, latest }: VerificationBlockProps) {
  const { t } = useTranslation('lumeth')
  if (granted) {
    const isDiscretionary = latest?.discretionary && latest.state === 'verified'
    return (
      <Badge tone="sage" icon={<Check />}>
        {t(isDiscretionary ? 'verify.discretionary' : 'verify.state.verified')}
      </Badge>
    )
  }
  if (pending) return <Badge>{t('verify.state.pending')}</Badge>
  return <Badge tone="warning">{t('card.unverified')}</Badge>
}

interface DocumentRowProps {
  name: string
  isChosen: boolean
  disabled: boolean
  onPick: (file: File) => void
}

function DocumentRow({ name, isChosen, disabled, onPick }: DocumentRowProps) {
  const { t } = useTranslation('lumeth')
  const picker = useFilePicker('image/*,application/pdf', onPick)
  return (
    <div>
      <ListRow
        wrap
        chevron={false}
        icon={isChosen ? <Check /> : <FileUp />}
        tileTone={isChosen ? 'sage' : 'cream'}
        title={name}
        trailing={
          <Badge tone={isChosen ? 'sage' : 'neutral'}>
            {t(isChosen ? 'verify.chosen' : 'verify.choose')}
          </Badge>
        }
        disabled={disabled}
        onClick={picker.open}
      />
      {picker.input}
    </div>
  )
}
