/*
 * Draws the rows for blocking and reporting a person, together with the dialog and the sheet they
 * open. Blocking asks first, while unblocking starts at once. The state of the block comes in
 * through `blocking`, and the same `block` function serves the dialog and the report sheet, so a
 * block from either shows in the row.
 */
import { Ban, Flag } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#ui/overlays/AlertDialog.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import type { Contact } from '../person/contact.ts'
import { ReportSheet } from './ReportSheet.tsx'
import type { useBlocking } from './use-blocking.ts'
import '../texts.ts'

interface SafetyRowsProps extends Pick<Contact, 'conversation' | 'peerUserId' | 'peerName'> {
  /**
   * What `useBlocking` returned to the caller. These rows keep no block state of their own, only
   * which of the two overlays is open.
   */
  blocking: ReturnType<typeof useBlocking>
}

export function SafetyRows(props: SafetyRowsProps) {
  const { conversation, peerUserId, peerName: name, blocking } = props
  const { t } = useTranslation('details')
  const [isAskingToBlock, setAskingToBlock] = useState(false)
  const [isReportOpen, setReportOpen] = useState(false)
  // During a change `isBlocked` keeps its old value. When somebody is being blocked, the row goes
  // on reading `blockRow` with a spinner, and turns to `unblockRow` only after the change has
  // ended and `blockedByMe` is true.
  const { isBlocked, isChanging, block, unblock } = blocking
  // The row is disabled during a change, so a second press cannot start another one. `block` goes
  // to the report sheet as it is, since the form there needs its boolean; the dialog drops that
  // result.
  return (
    <>
      <ListGroup variant="list">
        <ListRow
          icon={<Ban />}
          tone="danger"
          chevron={false}
          wrap
          title={t(isBlocked ? 'unblockRow' : 'blockRow', { name })}
          disabled={isChanging}
          trailing={isChanging && <Spinner />}
          onClick={() => (isBlocked ? void unblock() : setAskingToBlock(true))}
        />
        <ListRow
          icon={<Flag />}
          tone="danger"
          chevron={false}
          wrap
          title={t('reportRow', { name })}
          onClick={() => setReportOpen(true)}
        />
      </ListGroup>
      <p className="px-2 text-small text-text-muted">{t('safetyNote', { name })}</p>
      <BlockConfirmDialog
        open={isAskingToBlock}
        onOpenChange={setAskingToBlock}
        name={name}
        onConfirm={() => void block()}
      />
      {peerUserId && (
        <ReportSheet
          open={isReportOpen}
          onOpenChange={setReportOpen}
          name={name}
          reportedUserId={peerUserId}
          conversationId={conversation.conversationId}
          onBlock={block}
        />
      )}
    </>
  )
}

/**
 * The open state stays with `SafetyRows`, which passes its setter straight in as `onOpenChange`.
 */
interface BlockConfirmDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  name: string
  /**
   * Called on the press of the danger button alone; cancelling does not reach it.
   */
  onConfirm: () => void
}

/**
 * Does not show how the block goes. That is seen in the row behind it, through `isChanging`.
 */
function BlockConfirmDialog({ open, onOpenChange, name, onConfirm }: BlockConfirmDialogProps) {
  const { t } = useTranslation('details')
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <span
            aria-hidden="true"
            className="mx-auto grid size-12 place-items-center rounded-card bg-error-tint text-error-text small:mx-0"
          >
            <Ban size={24} />
          </span>
          <AlertDialogTitle>{t('blockTitle', { name })}</AlertDialogTitle>
          <AlertDialogDescription>{t('blockBody', { name })}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t('cancel')}</AlertDialogCancel>
          <AlertDialogAction variant="danger" onClick={onConfirm}>
            {t('blockBtn')}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
