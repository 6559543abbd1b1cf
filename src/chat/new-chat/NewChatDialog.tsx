/*
 * Shows the two ways to start a chat as tabs and holds the state of both, so that a draft or a
 * search outlives a change of tab and a closed dialog. Each tab hands its choice up, onCreateChat
 * does the work, and the outcome it resolves with decides what is cleared. Of the outcomes, only
 * 'opened' closes the dialog. Panel picks a sheet or a dialog by the width of the screen.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { usePeopleSearch } from '#account/people/use-people-search.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '#ui/overlays/Dialog.tsx'
import { bottomSheetClass, SheetContent, SheetGrab, sheetBodyClass } from '#ui/overlays/Sheet.tsx'
import { useIsNarrowScreen } from '#ui/screen/use-is-narrow-screen.ts'
import { useUrlModal } from '#ui/url-modal.ts'
import { DirectTab } from './DirectTab.tsx'
import { GroupTab } from './GroupTab.tsx'
import type { CreateChat, NewChatOutcome } from './new-chat-request.ts'
import { useGroupDraft } from './use-group-draft.ts'

/** Starts a chat with one person, or makes a group. What was typed stays until that is done. */
export function NewChatDialog({ onCreateChat }: { onCreateChat: CreateChat }) {
  const { t } = useTranslation()
  const modal = useUrlModal('new-chat')
  const ownUserId = useAuthStore((state) => state.userId) ?? ''
  // Memoized so that the search gets the same set on each render until the own id changes.
  const directSearch = usePeopleSearch(useMemo(() => new Set([ownUserId]), [ownUserId]))
  const draft = useGroupDraft()
  const [openingUserId, setOpeningUserId] = useState<string | null>(null)
  const [isCreating, setCreating] = useState(false)
  // Only 'failed' and 'unanswered' are kept here; the other two outcomes end the draft.
  const [outcome, setOutcome] = useState<NewChatOutcome | null>(null)

  // For a chat that has opened. Whoever closes the dialog by hand goes past this to modal.close
  // alone, which keeps the search and the draft.
  function finish(): void {
    modal.close()
    directSearch.reset()
    forgetGroup()
  }

  function forgetGroup(): void {
    draft.clear()
    setOutcome(null)
  }

  async function openDirect(person: PersonMatch): Promise<void> {
    setOpeningUserId(person.uid)
    const ended = await onCreateChat({
      type: 'direct',
      title: '',
      participantIds: [person.uid],
      directContact: person,
    })
    // After 'failed' the dialog and the search stay, so that a person can be picked again.
    if (ended === 'opened') finish()
    setOpeningUserId(null)
  }

  async function createGroup(): Promise<void> {
    setCreating(true)
    const ended = await onCreateChat(draft.request())
    // 'listed' means that the address changed while the group was being made, so the modal is left
    // alone and only the draft goes. After 'failed' or 'unanswered' the draft stays: a late group
    // is recognized by its title and members, so a second try has to ask for the same ones to find
    // it.
    if (ended === 'opened') finish()
    else if (ended === 'listed') forgetGroup()
    else setOutcome(ended)
    // Reached on each outcome because onCreateChat resolves on failure too; a rejection would
    // leave the flag set.
    setCreating(false)
  }

  return (
    <Dialog open={modal.isOpen} onOpenChange={(open) => !open && modal.close()}>
      <Panel>
        <Tabs defaultValue="direct" className="gap-5">
          <TabsList className="h-auto w-full">
            <TabsTrigger value="direct" className="min-h-9">
              {t('newChat.tabDirect')}
            </TabsTrigger>
            <TabsTrigger value="group" className="min-h-9">
              {t('newChat.tabGroup')}
            </TabsTrigger>
          </TabsList>
          <TabsContent value="direct">
            <DirectTab
              search={directSearch}
              openingUserId={openingUserId}
              onPick={(person) => void openDirect(person)}
            />
          </TabsContent>
          <TabsContent value="group">
            <GroupTab
              draft={draft}
              isCreating={isCreating}
              outcome={outcome}
              onCreate={() => void createGroup()}
            />
          </TabsContent>
        </Tabs>
      </Panel>
    </Dialog>
  )
}

/** The dialog's frame: on a phone a sheet, which stays as high whatever is found. */
function Panel({ children }: { children: ReactNode }) {
  const { t } = useTranslation()
  const isNarrow = useIsNarrowScreen()
  const heading = (
    // The X lies at the end of a sheet, but on the right of every dialog.
    <div className={`flex-none pb-4 pt-1.5 ${isNarrow ? 'pe-tap' : 'px-tap text-center'}`}>
      <DialogTitle className="text-lead font-bold text-heading">{t('newChat.heading')}</DialogTitle>
      <DialogDescription className="mt-1">{t('newChat.subtitle')}</DialogDescription>
    </div>
  )
  // The two frames are different components, so crossing the width mounts the tabs anew, back on
  // the direct one. The draft and the search are held above and survive that.
  if (isNarrow) {
    return (
      <SheetContent side="bottom" className={`${bottomSheetClass} h-[var(--qu-sheet-h)]`}>
        <SheetGrab />
        {heading}
        <div className={sheetBodyClass}>{children}</div>
      </SheetContent>
    )
  }
  return (
    <DialogContent className="block max-h-[min(calc(var(--qu-viewport-h)*0.9),calc(var(--qu-viewport-h)-var(--qu-keyboard)-2rem))]">
      {heading}
      {children}
    </DialogContent>
  )
}
