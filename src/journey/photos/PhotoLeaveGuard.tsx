import { useCallback, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { type BlockerFunction, useBlocker } from 'react-router'
import { closeOverlayInsteadOfLeaving } from '#core/navigation/back-stack.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#ui/overlays/AlertDialog.tsx'

interface PhotoLeaveGuardProps {
  isSending: boolean
  hasFailed: boolean
}

/**
 * Asks before the page is left while a photo is on its way. A move that waits for the answer goes on
 * once the photo has arrived; if it fails, the family stays to see that.
 */
export function PhotoLeaveGuard(props: PhotoLeaveGuardProps) {
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      {props.isSending && <BeforeUnloadGuard />}
      {(props.isSending || isAsking) && (
        <HeldMoves {...props} isAsking={isAsking} setAsking={setAsking} />
      )}
    </>
  )
}

function BeforeUnloadGuard() {
  useEffect(() => {
    const ask = (event: BeforeUnloadEvent) => {
      event.preventDefault()
      // Chromium before 119 asks only with this.
      event.returnValue = true
    }
    addEventListener('beforeunload', ask)
    return () => removeEventListener('beforeunload', ask)
  }, [])
  return null
}

interface HeldMovesProps extends PhotoLeaveGuardProps {
  isAsking: boolean
  setAsking: (isAsking: boolean) => void
}

function HeldMoves({ isSending, hasFailed, isAsking, setAsking }: HeldMovesProps) {
  const { t } = useTranslation('journey')
  const blocker = useBlocker(
    useCallback<BlockerFunction>(
      ({ historyAction }) => {
        // The router asks its newest blocker only, so this one must close overlays as the app's does.
        setAsking(historyAction !== 'POP' || !closeOverlayInsteadOfLeaving())
        return true
      },
      [setAsking],
    ),
  )
  const isHeld = isAsking && blocker.state === 'blocked'

  function answer(leaves: boolean) {
    if (leaves) blocker.proceed?.()
    else blocker.reset?.()
    setAsking(false)
  }

  useEffect(() => {
    if (isHeld && !isSending) answer(!hasFailed)
  })

  return (
    <AlertDialog open={isHeld} onOpenChange={() => answer(false)}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t('profile.photos.leave.title')}</AlertDialogTitle>
          <AlertDialogDescription>{t('profile.photos.leave.body')}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t('profile.photos.leave.stay')}</AlertDialogCancel>
          <AppButton variant="brand" busy={false} onClick={() => answer(true)}>
            {t('profile.photos.leave.go')}
          </AppButton>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
