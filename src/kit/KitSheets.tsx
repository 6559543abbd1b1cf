/*
 * Opens sheets of several kinds from one row of buttons and a menu, with a single state value
 * saying which one is up. Confirm and action sheets stay mounted and are told through props
 * whether they are open. The practice sheet, the one after it and the picture viewer are mounted
 * only while their name is set, so they start afresh each time. Since opening one name overwrites
 * another, a sheet can lead straight to the next.
 */
import { Forward, Reply, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#ui/controls/DropdownMenu.tsx'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { BodyText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { KitPracticeSheet } from './KitPracticeSheet.tsx'
import { KitViewer } from './KitViewer.tsx'
import { useOverlayTexts } from './overlay-texts.ts'

/**
 * Five of these have a button in the row and are also keys of the texts, which gives the buttons
 * their labels. The other two are reached by another way: 'delete' from the menu or the message
 * sheet, and 'next' from the practice sheet.
 */
type Open = 'leave' | 'busy' | 'message' | 'delete' | 'practice' | 'next' | 'picture'

/** Sheets of every kind. One is open at a time, so that each can take the place of another. */
export function KitSheets() {
  const text = useOverlayTexts()
  // Null means that nothing is open. One value instead of a flag for each sheet makes it
  // impossible for two of them to be open together.
  const [open, setOpen] = useState<Open | null>(null)
  const close = () => setOpen(null)
  // Makes the pair of props that ties a sheet to its name. With 'message' in the state,
  // sheet('message') gives open as true, while sheet('delete') gives false.
  const sheet = (name: Open) => ({
    open: open === name,
    // Closing sets null without looking at which sheet is open now, so a late close from one sheet
    // would also close its successor.
    onOpenChange: (isOpen: boolean) => setOpen(isOpen ? name : null),
  })
  return (
    <>
      <div className="flex flex-wrap gap-2.5">
        {(['leave', 'busy', 'message', 'practice', 'picture'] as const).map((name) => (
          <AppButton key={name} onClick={() => setOpen(name)}>
            {text[name]}
          </AppButton>
        ))}
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <AppButton>{text.more}</AppButton>
          </DropdownMenuTrigger>
          <DropdownMenuContent>
            <DropdownMenuItem onSelect={() => setOpen('delete')}>{text.delete}</DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </div>
      <ConfirmSheet
        {...sheet('leave')}
        title={text.leaveTitle}
        points={text.leavePoints}
        confirmLabel={text.leave}
        cancelLabel={text.stay}
        onConfirm={close}
      />
      <ConfirmSheet
        {...sheet('busy')}
        title={text.deleteTitle}
        description={text.deleteBody}
        confirmLabel={text.removing}
        cancelLabel={text.keep}
        onConfirm={close}
        error={
          <>
            {text.removeFailed}{' '}
            <button type="button" className="underline" onClick={close}>
              {text.close}
            </button>
          </>
        }
        busy
      />
      <ActionSheet
        {...sheet('message')}
        title={text.message}
        options={[
          {
            key: 'reply',
            icon: <Reply className="rtl:-scale-x-100" />,
            title: text.reply,
            caption: text.replyCaption,
            // This just shows a toast and leaves the open state alone; closing the sheet is up to
            // ActionSheet, through onOpenChange.
            onSelect: () => toast(text.saved),
          },
          {
            key: 'forward',
            icon: <Forward className="rtl:-scale-x-100" />,
            title: text.forward,
            disabled: true,
            onSelect: () => toast(text.saved),
          },
          {
            key: 'delete',
            icon: <Trash2 />,
            title: text.delete,
            tone: 'danger',
            // Replaces 'message' with 'delete', so the question takes the place of the list. This
            // must be the last change of the state in the selection: a close reported after it
            // would set null, and the question would not appear.
            onSelect: () => setOpen('delete'),
          },
        ]}
      />
      <ConfirmSheet
        {...sheet('delete')}
        title={text.deleteTitle}
        description={text.deleteBody}
        confirmLabel={text.delete}
        cancelLabel={text.keep}
        onConfirm={close}
      />
      {open === 'practice' && <KitPracticeSheet onNext={() => setOpen('next')} onClose={close} />}
      {open === 'next' && (
        <DetailSheet title={text.next} onClose={close} testId="next">
          <BodyText>{text.step}</BodyText>
        </DetailSheet>
      )}
      {open === 'picture' && <KitViewer onClose={close} />}
    </>
  )
}
