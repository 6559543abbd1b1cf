import { type SyntheticEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { FamilyMember } from '#account/family/family-records.ts'
import {
  changeFailureKey,
  useRemoveFamilyMember,
  useRenameFamilyMember,
} from '#account/family/use-family-changes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
} from '#ui/overlays/Sheet.tsx'
import { isOnToast } from '#ui/overlays/toast-press.ts'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { LabelField, MemberRow } from './MemberParts.tsx'
import { memberDisplayName } from './member-names.ts'

interface FamilyMemberSheetProps {
  member: FamilyMember
  onClose: () => void
}

/** One member, to rename or remove. It is open for as long as it is drawn. */
export function FamilyMemberSheet({ member, onClose }: FamilyMemberSheetProps) {
  const { t } = useTranslation('family')
  const rename = useRenameFamilyMember(member.memberId)
  const remove = useRemoveFamilyMember(member.memberId)
  // Closed before the answer, it could not tell of a failure.
  const isBusy = rename.isPending || remove.isPending
  return (
    <Sheet open onOpenChange={(open) => !open && !isBusy && onClose()}>
      <SheetContent
        side="bottom"
        className={bottomSheetClass}
        onInteractOutside={(event) => {
          if (isOnToast(event)) event.preventDefault()
        }}
      >
        <SheetGrab />
        <SheetTitle className="sr-only">{member.label}</SheetTitle>
        <SheetDescription className="sr-only">{t('member.a11y')}</SheetDescription>
        <FamilyMemberEditor member={member} rename={rename} remove={remove} onRemoved={onClose} />
      </SheetContent>
    </Sheet>
  )
}

function FamilyMemberEditor({ member, rename, remove, onRemoved }: RenamingProps & RemovingProps) {
  return (
    <>
      <MemberRow member={member} className="flex-none pe-tap ps-0" />
      <div className={`${sheetBodyClass} flex flex-col gap-4 py-2 [overflow-wrap:anywhere]`}>
        <MemberHint member={member} />
        <Renaming member={member} rename={rename} />
        <Removing member={member} remove={remove} onRemoved={onRemoved} />
      </div>
    </>
  )
}

function MemberHint({ member }: { member: FamilyMember }) {
  const { t } = useTranslation('family')
  const { label, username, status } = member
  if (status !== 'invited') return <MutedText>{t('member.sayHint', { label })}</MutedText>
  const name = memberDisplayName(member) ?? (username ? `\u2066@${username}\u2069` : label)
  return <Notice>{t('member.pendingNote', { name })}</Notice>
}

interface RenamingProps {
  member: FamilyMember
  rename: ReturnType<typeof useRenameFamilyMember>
}

function Renaming({ member, rename }: RenamingProps) {
  const { t } = useTranslation('family')
  const [text, setText] = useState(member.label)
  const label = text.trim()
  const isChanged = label !== '' && label !== member.label
  const save = (event: SyntheticEvent) => {
    event.preventDefault()
    if (isChanged) rename.mutate(label)
  }
  return (
    <form onSubmit={save} className="flex flex-col gap-4">
      <LabelField label={t('member.labelLabel')} value={text} onChange={setText} />
      {isChanged && (
        <>
          {rename.isError && (
            <Notice tone="error" role="alert">
              {t(changeFailureKey(rename.error, 'member.saveFailed'))}
            </Notice>
          )}
          <AppButton
            type="submit"
            variant="brand"
            size="sm"
            className="self-start"
            busy={rename.isPending}
          >
            {t('member.save')}
          </AppButton>
        </>
      )}
    </form>
  )
}

interface RemovingProps {
  member: FamilyMember
  remove: ReturnType<typeof useRemoveFamilyMember>
  onRemoved: () => void
}

function Removing(props: RemovingProps) {
  const { t } = useTranslation('family')
  const [step, setStep] = useState<'offered' | 'asked' | 'kept'>('offered')
  const keep = () => {
    setStep('kept')
    props.remove.reset()
  }
  if (step === 'asked') return <RemoveQuestion {...props} onKeep={keep} />
  return (
    <AppButton
      variant="text"
      className="flex-none text-error-text"
      autoFocus={step === 'kept'}
      onClick={() => setStep('asked')}
    >
      {t('member.remove')}
    </AppButton>
  )
}

function RemoveQuestion({ member, remove, onRemoved, onKeep }: RemovingProps & { onKeep(): void }) {
  const { t } = useTranslation('family')
  const heading = useArrivalFocus()
  return (
    <div className="flex flex-col gap-2 border-t border-hairline pt-4">
      <h3 ref={heading} tabIndex={-1} className="font-bold text-heading outline-none">
        {t('member.removeTitle', { label: member.label })}
      </h3>
      <p className="text-small text-text-secondary">{t('member.removeBody')}</p>
      {remove.isError && (
        <Notice tone="error" role="alert">
          {t(changeFailureKey(remove.error, 'member.removeFailed'))}
        </Notice>
      )}
      <div className="mt-1 flex gap-2">
        <AppButton
          variant="danger"
          size="sm"
          busy={remove.isPending}
          onClick={() => remove.mutate(undefined, { onSuccess: onRemoved })}
        >
          {t('member.removeConfirm')}
        </AppButton>
        <AppButton size="sm" disabled={remove.isPending} onClick={onKeep}>
          {t('member.removeCancel')}
        </AppButton>
      </div>
    </div>
  )
}
