/*
 * Lets a host send identity papers or a credential to staff, and shows how each of the two stands.
 * The section reads the list of requests, `standingOf` picks out what concerns one kind, and a
 * block for each kind keeps its own chosen files and its own write. Sending checks the files,
 * uploads them one after another, and then submits their references as a single request. The saved
 * request goes back into the held list, from which the block learns that it is pending. The badge
 * itself comes from the listing, not from this list.
 */
import { Check, FileUp } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { madeFrom, statusOf } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { newInList } from '#core/writes/new-in-list.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { formatDayMonth, localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { useWrite } from '#ui/use-write.ts'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import {
  bytesToMegabytes,
  classifyUploadFailure,
  reportUploadFailure,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { HostVerification, VerifiedBadges } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { checkHostFile, HOST_UPLOAD_MAX_BYTES, uploadHostDocument } from './upload.ts'
import { type HostDocument, IDENTITY_DOCUMENTS, standingOf } from './verifications.ts'

/** Of documents that are only stored, staff have heard nothing, whatever became of them. */
const notSubmitted = (failure: unknown) =>
  failure instanceof Error
    ? madeFrom(new HttpError('Not submitted', { status: 400, data: null }), failure)
    : failure

/**
 * The blocks are drawn after a failed read too, below the message, so that a host can still send
 * papers. Only the first loading replaces them with a skeleton.
 */
export function HostVerificationSection(props: { uid: string; verified: VerifiedBadges }) {
  const { t } = useTranslation('lumeth')
  // Read once, like the listing that grants the badge: read again alone, an approval would look "unverified".
  const reading = useLoader(lumethKeys.verifications, lumethApi.verifications, { once: true })
  // With nothing read, `all` is an empty list and no block has a pending or decided request. A
  // request sent in that state is still kept as `[sent]`, and its block closes.
  const { state, data: all = [], reload } = reading

  return (
    <section className="mt-3 flex flex-col gap-3">
      <SectionTitle>{t('verify.title')}</SectionTitle>
      <Notice>{t('verify.intro')}</Notice>
      {(state.status === 'error' || (state.status === 'ready' && state.stale)) && (
        <ReadFailed message={t('verify.listFailed')} onRetry={reload} />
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
            // Should the read fail, the documents must not be asked for again.
            onSubmitted={(sent) =>
              keepAnswer(queryClient, lumethKeys.verifications, [sent, ...all])
            }
          />
        ))
      )}
    </section>
  )
}

/**
 * `pending` and `latest` can both be set, as when new papers wait after a rejection. `granted` is
 * independent of the two, being what the listing says.
 */
interface VerificationBlockProps {
  uid: string
  kind: HostVerification['kind']
  title: string
  body: string
  /**
   * Every one of these must be chosen before the request can be sent, and they are uploaded in
   * this order.
   */
  docs: readonly HostDocument[]
  granted: boolean
  pending: HostVerification | null
  latest: HostVerification | null
  onSubmitted: (sent: HostVerification) => void
}

function VerificationBlock(props: VerificationBlockProps) {
  const { uid, kind, title, body, docs, granted, pending, latest, onSubmitted } = props
  const { t, i18n } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const titleId = useId()
  // Picking a file again for the same document replaces the earlier one. A key is present only
  // once a file was picked, which `doc in files` relies on.
  const [files, setFiles] = useState<Partial<Record<HostDocument, File>>>({})
  // Keeps the confirmation on screen after the form has closed; nothing sets it back to false.
  const [isSent, setSent] = useState(false)
  /** The failure with the number that support asks for. */
  const [reported, setReported] = useState<UploadFailure | null>(null)
  /** After no answer the same documents are not sent a second time. */
  const stored = useRef({ id: '', refs: [] as string[] })
  // Follows the order of `docs`, not that of picking, and skips what is missing. With two of three
  // documents picked it has two files, so `isWhole` is false while the form already counts as
  // begun.
  const chosen = docs.flatMap((doc) => files[doc] ?? [])
  const isWhole = chosen.length === docs.length
  // Papers that were corrected too late stay, beside those that staff have.
  const isOpen = !granted && (!pending || chosen.length > 0)
  const isBegun = isOpen && chosen.length > 0
  // What `holdPage` returns runs as the cleanup, so the page is let go when the files are gone or
  // the block is removed. Depending on the boolean, and not on `files`, keeps one hold while more
  // files are added.
  useEffect(() => (isBegun ? holdPage() : undefined), [isBegun])

  const { write, problem, isUnsure, isBusy, isStill } = useWrite<HostVerification, File[]>(
    `verification ${kind}`,
    {
      about: title,
      // Puts a failure into words for the host. A 409 is answered first, since it speaks of an
      // earlier request and not of the files; the rest is sorted as an upload failure, with
      // wording of its own for size and type.
      failed(failure) {
        // Staff look at one set of papers at a time.
        if (statusOf(failure) === 409) return common('write.earlier')
        const { cause } = classifyUploadFailure(toUploadStepError('record', failure))
        const own = { tooLarge: t('verify.tooLarge'), type: t('verify.badType') }
        return uploadFailureText(common, cause, own)
      },
      // The files must be cleared here: `isOpen` stays true for a pending request as long as any
      // file is chosen, and the form would remain beside it.
      onSaved({ result, isWanted }) {
        setFiles({})
        setSent(true)
        onSubmitted(result)
        if (!isWanted) toast.success(t('verify.submitted'))
      },
      // An earlier request is put into the list, but the chosen files are left alone, so the form
      // stays open with them.
      onEarlier: ({ result }) => void onSubmitted(result),
      holds: () => (isBegun ? chosen : undefined),
    },
  )

  // Stores the failure with its reference for the notice and throws the same failure on, so that
  // the write still fails. The return type `never` lets `.catch(report)` keep the type of the
  // successful result.
  function report(failure: unknown): never {
    setReported(reportUploadFailure('host-verification', toUploadStepError('record', failure)))
    throw failure
  }

  // Returns the references in the order of `chosen`. They are handed over only when all uploads
  // are done: if the second of three fails, the next attempt starts from the first again.
  async function sendDocuments(): Promise<string[]> {
    // No identity card is sent for a request that its third file would stop.
    chosen.forEach(checkHostFile)
    // Taken before the first upload and asked after each one, because the session can change
    // during the wait. Without it, papers of one person could be submitted under another's
    // session.
    const isSamePerson = samePersonCheck()
    const documentRefs: string[] = []
    for (const file of chosen) {
      documentRefs.push((await uploadHostDocument(file, uid)).attachmentId)
      if (!isSamePerson()) throw new Error('Somebody else is signed in by now')
    }
    return documentRefs
  }

  function submit(): Promise<void> {
    setReported(null)
    // A request counts as this one only if it has the same kind and is pending, so a credential
    // that waits is not mistaken for identity papers.
    return write({
      ...newInList(lumethApi.verifications, (one) => one.kind === kind && one.state === 'pending'),
      carries: chosen,
      second: 'double',
      isOnly: true,
      async send(id) {
        // References belong to the id of a write. Another attempt under the same id skips the
        // uploads and submits the same references; a new id uploads the files afresh.
        if (stored.current.id !== id) {
          // A failure up to this point is marked as not submitted, because no request was made
          // yet. One from `submitVerification` below is passed on unmarked, since staff may have
          // the request although its answer was lost.
          const refs = await sendDocuments().catch((failure) => report(notSubmitted(failure)))
          stored.current = { id, refs }
        }
        return lumethApi.submitVerification(kind, stored.current.refs).catch(report)
      },
      refresh: () => readAgain(lumethKeys.verifications),
    })
  }

  const mb = localizeDigits(bytesToMegabytes(HOST_UPLOAD_MAX_BYTES), i18n.language)
  // The last rejection and any problem are shown only while the form is open, so papers that wait
  // hide the old reason. The confirmation stands outside that condition.
  return (
    <Card role="group" aria-labelledby={titleId} className="flex flex-col gap-3">
      <div className="qu-beside">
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
                disabled={isStill}
                onPick={(file) => setFiles((now) => ({ ...now, [doc]: file }))}
              />
            ))}
          </div>
          <div>
            <MutedText>{common('upload.limits.photosOrPdf', { mb })}</MutedText>
            {docs.length > 1 && !isWhole && <MutedText>{t('verify.needAll')}</MutedText>}
          </div>
          <AppButton variant="brand" disabled={!isWhole} busy={isBusy} onClick={submit}>
            {t(isBusy ? 'verify.submitting' : 'verify.submit')}
          </AppButton>
        </>
      )}
      {isSent && (
        <Notice tone="sage" role="status">
          {t('verify.submitted')}
        </Notice>
      )}
      {isOpen && problem && (
        <Notice tone={isUnsure ? 'warning' : 'error'} role="alert">
          {problem}
          {reported && <UploadFailureRef failure={reported} className="text-inherit" />}
        </Notice>
      )}
    </Card>
  )
}

/**
 * The order decides: a granted badge wins over a pending request, so a verified host who sends
 * again still reads as verified. After a rejection with nothing pending the badge is "unverified".
 */
function StateBadge({ granted, pending, latest }: VerificationBlockProps) {
  const { t } = useTranslation('lumeth')
  if (granted) {
    // The flag counts only on a request that was verified. If the last decision was another one, a
    // granted badge gets the plain wording.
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
  // Only the first file is taken. `accept` merely guides the picker and doesn't stop other types,
  // so the files are still checked in `sendDocuments`.
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => onPick(file))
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
        onClick={() => openFilePicker({ accept: 'image/*,application/pdf' })}
      />
      <input type="file" hidden {...fieldProps} />
    </div>
  )
}
