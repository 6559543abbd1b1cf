/*
 * Draws one outbox entry as an own bubble: its files, its text, the time with a mark, and below
 * them the actions that its status allows. An `uploading` entry can be deleted, a `failed` one
 * also gets an error border, a reason and a retry, and any other status shows no actions. Nothing
 * is changed here: both callbacks hand the entry's `messageId` to the parent, and the next `row`
 * brings the outcome. `OutgoingFileView` draws the files and puts a spinner or an error sign on
 * them.
 */
import { CircleAlert, File, Mic } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { denialKeyOf } from '#realtime/operations/chat-errors.ts'
import {
  answersNothing,
  type OutboxEntry,
  type OutgoingFile,
} from '#realtime/outbox/outbox-store.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { formatDuration } from '#ui/time/format.ts'
import { bubbleWidthClass, chatBubbleLayout } from '../chat-bubble-layout.ts'
import { MessageText } from '../text/MessageText.tsx'
import { BubbleTime } from './BubbleTime.tsx'
import { ReadTicks } from './ReadTicks.tsx'

/**
 * `memo` compares these props by identity. A changed entry must therefore arrive as a new object,
 * or the old state stays on the screen, and callbacks that are made anew each time undo the
 * saving.
 */
interface OutboxEntryRowProps {
  row: OutboxEntry
  onRetry: (messageId: string) => void
  onDelete: (messageId: string) => void
}

/**
 * Shared by the action rows of failed and uploading entries. The negative side margins reach
 * 0.375rem into the bubble's padding, and `ms-1.5` on the failure text takes the same 0.375rem
 * back, so that text lines up with the message.
 */
const ACTIONS =
  '-mx-1.5 -mb-0.5 mt-1.5 flex flex-wrap items-center gap-1 border-t border-dashed border-own-muted pt-1 text-small leading-tight'

/** A message on its way, until the service sends it back. */
export const OutboxEntryRow = memo(function OutboxEntryRow({
  row: entry,
  onRetry,
  onDelete,
}: OutboxEntryRowProps) {
  const { messageId, text, files, createdAt, status, failureKind, failureCode, failedFile } = entry
  const { t } = useTranslation('chat')
  // The prop `row` is called `entry` in here because the layout's class string takes the name
  // `row`.
  const { row, column, corners } = chatBubbleLayout(true)
  // The failed border is 2px wide instead of 1px, and each padding is 1px smaller to make up for
  // it: with a root size of 16px, 13 + 2 equals 14 + 1 at the sides. Change both sets together, or
  // the text jumps when an entry fails.
  const hasFailed = status === 'failed'
  // A code of an earlier attempt says nothing about a lost network.
  const denial = failureKind === 'rejected' ? denialKeyOf(failureCode) : null
  const isAnsweredGone = answersNothing(entry)
  // A translation key or null. The deleted answered message goes before a denial, and it also
  // changes the label of the retry button. With several files, the one that is the same object as
  // `failedFile` carries this reason on its sign; with a single file the text below is enough.
  const reason = isAnsweredGone ? 'message.answeredDeleted' : denial
  // One element for two places. An entry cannot be `failed` and `uploading` at once, so it is
  // drawn once at most.
  const discard = (
    <button
      type="button"
      onClick={() => onDelete(messageId)}
      className="qu-hit min-h-9 rounded-sm px-2.5 font-bold"
    >
      {t('actions.delete')}
    </button>
  )
  return (
    <div className={row}>
      <div className={`${column} ${bubbleWidthClass}`}>
        <div
          className={`max-w-full bg-own text-on-dark ${corners} ${
            hasFailed
              ? 'border-2 border-error px-[0.8125rem] pb-1.5 pt-[0.4375rem]'
              : 'border border-transparent px-3.5 pb-[0.4375rem] pt-2'
          }`}
        >
          {files.map((file, index) => (
            <OutgoingFileView
              // biome-ignore lint/suspicious/noArrayIndexKey: an entry never changes their order.
              key={index}
              file={file}
              isUploading={status === 'uploading'}
              problem={reason && files.length > 1 && file === failedFile ? t(reason) : undefined}
            />
          ))}
          <div className="flex flex-wrap items-end gap-x-3">
            {text && <MessageText text={text} />}
            <BubbleTime createdAt={createdAt} isOwn>
              {hasFailed ? (
                <CircleAlert
                  role="img"
                  aria-label={t('message.notSent')}
                  size={16}
                  className="flex-none text-own-error [stroke-width:2]"
                />
              ) : (
                <ReadTicks status="sending" />
              )}
            </BubbleTime>
          </div>
          {hasFailed && (
            <div role="alert" className={ACTIONS}>
              <p className="me-auto ms-1.5 text-own-error">
                {t('message.notSent')}
                {reason && <span className="block pb-1 text-on-dark">{t(reason)}</span>}
              </p>
              <button
                type="button"
                onClick={() => onRetry(messageId)}
                className="qu-hit min-h-9 rounded-sm bg-own-well px-2.5 font-bold"
              >
                {t(isAnsweredGone ? 'message.sendWithoutAnswered' : 'message.retry')}
              </button>
              {discard}
            </div>
          )}
          {status === 'uploading' && <div className={`${ACTIONS} justify-end`}>{discard}</div>}
        </div>
      </div>
    </div>
  )
})

interface OutgoingFileViewProps {
  file: OutgoingFile
  isUploading: boolean
  /** Why it keeps back the files that are sent with it. */
  problem?: string
}

/** A file of a message on its way, as it lies on this device. */
function OutgoingFileView({ file, isUploading, problem }: OutgoingFileViewProps) {
  const { i18n } = useTranslation()
  const { kind, previewUrl, extraMeta } = file
  // A problem outranks the spinner. With neither, this gives `false`, which React draws as
  // nothing.
  const mark = (size: number) =>
    problem ? (
      <CircleAlert
        role="img"
        aria-label={problem}
        size={size}
        className="flex-none text-own-error"
      />
    ) : (
      isUploading && <Spinner size={size} />
    )
  // An image or video without a preview falls through to the line with icon and file name.
  if (previewUrl && (kind === 'image' || kind === 'video')) {
    const look = 'max-h-48 w-full object-cover'
    return (
      <div className="relative -mx-2.5 -mt-1 mb-1.5 w-72 max-w-[calc(100%+1.25rem)] overflow-hidden rounded-sm bg-own-well">
        {kind === 'image' ? (
          <img src={previewUrl} alt={file.file.name} className={look} />
        ) : (
          <video src={previewUrl} muted playsInline className={look} />
        )}
        {(problem || isUploading) && (
          <div className="absolute inset-0 grid place-items-center bg-scrim">{mark(22)}</div>
        )}
      </div>
    )
  }
  const isSound = kind === 'voice' || kind === 'audio'
  const Icon = isSound ? Mic : File
  // Only sound shows its length. The `typeof` check below lets a length of 0 through, where a
  // plain truth test would show the file name instead.
  const durationMs = isSound ? extraMeta?.durationMs : undefined
  return (
    <div className="my-1 flex items-center gap-2 rounded-sm border border-own-muted px-2.5 py-2 text-small">
      <Icon aria-hidden="true" size={18} className="flex-none" />
      {typeof durationMs === 'number' ? (
        <bdi dir="ltr" className="flex-1">
          {formatDuration(durationMs, i18n.language)}
        </bdi>
      ) : (
        <bdi className="min-w-0 flex-1 truncate">{file.file.name}</bdi>
      )}
      {mark(18)}
    </div>
  )
}
