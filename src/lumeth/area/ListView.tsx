/*
 * Draws the starting screen of the area: a row of links, the list of families nearby, and the
 * controls for changing the address or turning the feature off. Moving to another screen goes
 * through `go`, which the links and the list's callbacks call with a view. The user's own listing
 * is fetched here because it decides which host links appear. Turning off is kept in `TurnOff`,
 * which asks for confirmation, writes the change and then tells the parent through `onTurnedOff`.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import { lumethKeys } from '../keys.ts'
import type { FamilyDoors } from '../nearby/FamilyParts.tsx'
import { NearbyList } from '../nearby/NearbyList.tsx'
import type { Go } from './use-view.ts'
import type { LinkedView } from './view.ts'

interface ListViewProps {
  /**
   * Used for turning the feature off, which is done for this person. The list of families is not
   * given it.
   */
  personId: string
  go: Go
  doors: FamilyDoors
  onTurnedOff: () => void
}

/** The area's home: the families nearby, and the ways to everything else. */
export function ListView({ personId, go, doors, onTurnedOff }: ListViewProps) {
  const { t } = useTranslation('lumeth')
  const ownId = useAuthStore(({ userId }) => userId)
  // `listing` is undefined while it loads or if it fails, and null when there is none. In each
  // case the link invites the user to become a host. The link to the user's own page needs both a
  // listing and a user id.
  const { data: listing } = useQuery({
    queryKey: queryKeys.lumeth.myHost,
    queryFn: lumethApi.myHost,
    ...AT_ONCE,
  })
  // A plain function that returns a button, not a component, so it must not call hooks.
  const way = (label: string, view: LinkedView) => (
    <AppButton size="sm" className="rounded-pill bg-card px-3 text-teal" onClick={() => go(view)}>
      {label}
    </AppButton>
  )
  return (
    <div className="flex flex-col gap-4">
      <nav aria-label={t('area.lumeth')} className="flex flex-wrap gap-2">
        {way(t('list.connections'), { name: 'connections' })}
        {way(t('list.myWindows'), { name: 'windows' })}
        {way(t(listing ? 'list.myHost' : 'list.becomeHost'), { name: 'hostForm' })}
        {listing && ownId && way(t('list.myPage'), { name: 'hostPage', uid: ownId })}
      </nav>
      <NearbyList
        {...doors}
        onNotOptedIn={() => go({ name: 'intro' })}
        onNotListed={() => go({ name: 'checking', isUnlisted: true })}
        onOpenHost={(uid) => go({ name: 'hostPage', uid })}
      />
      <div className="flex flex-wrap justify-center">
        <AppButton
          variant="text"
          className="px-3"
          onClick={() => go({ name: 'address', change: true })}
        >
          {t('list.changeNeighbourhood')}
        </AppButton>
        <TurnOff personId={personId} onTurnedOff={onTurnedOff} />
      </div>
    </div>
  )
}

function TurnOff({ personId, onTurnedOff }: Pick<ListViewProps, 'personId' | 'onTurnedOff'>) {
  const { t } = useTranslation('lumeth')
  // Covers only whether the question is open. Confirming does not set it to false here; closing
  // comes through the sheet's `onOpenChange`.
  const [isAsking, setAsking] = useState(false)
  const { write, isStill } = useWrite(`lumeth ${personId}`, {
    about: t('list.turnOff'),
    failed: t('list.turnOffFailed'),
    // The parent is told only when `isWanted` holds, so a save without it does not move the user
    // on.
    onSaved: ({ isWanted }) => isWanted && onTurnedOff(),
    hasNoPlace: true,
  })

  // Runs on confirmation, not on the first button, which merely opens the question.
  const turnOff = () =>
    write({
      carries: { isOn: false },
      second: 'nothing',
      send: () => lumethApi.setLumeth(personId, false),
      // Reads the current state instead of writing again. It resolves with the opt-in record if
      // the feature is off and with false if it is still on, so the record itself is the sign of
      // success.
      find: () => lumethApi.lumeth(personId).then((optIn) => !optIn.enabled && optIn),
      // The list finds out by itself that it is shown to nobody any more.
      refresh: () => readAgain(lumethKeys.families),
    })

  // `isStill` disables the button and marks the sheet as busy, so both follow the state of the
  // same write.
  return (
    <>
      <AppButton
        variant="text"
        className="px-3"
        aria-haspopup="dialog"
        disabled={isStill}
        onClick={() => setAsking(true)}
      >
        {t('list.turnOff')}
      </AppButton>
      <ConfirmSheet
        open={isAsking}
        onOpenChange={setAsking}
        title={t('list.turnOff')}
        description={t('list.turnOffConfirmBody')}
        confirmLabel={t('list.turnOffConfirm')}
        cancelLabel={t('list.keepOn')}
        busy={isStill}
        onConfirm={turnOff}
      />
    </>
  )
}
