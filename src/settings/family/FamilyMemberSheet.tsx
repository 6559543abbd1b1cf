import { type SyntheticEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { FamilyMember } from '#account/family/family-records.ts'
import {
  type MemberName,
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
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { UnsavedNote } from '#ui/status/UnsavedNote.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useRecordForm } from '#ui/use-record-form.ts'
import { LabelField, MemberRow } from './MemberParts.tsx'
import { memberDisplayName } from './member-names.ts'
import { unsentNames } from './unsent-names.ts'

interface FamilyMemberSheetProps {
  member: FamilyMember
  onClose: () => void
}

/** One member, to rename or remove. It is open for as long as it is drawn. */
export function FamilyMemberSheet({ member, onClose }: FamilyMemberSheetProps) {
  const { t } = useTranslation('family')
  const { memberId, label } = member
  const renaming = useRenameFamilyMember(
    member,
    () => unsentNames.changesOf(memberId),
    (saved) => form.discard(saved),
  )
  const form = useRecordForm(unsentNames, memberId, { label }, renaming)
  function close(isWanted = true) {
    form.discard()
    if (isWanted) onClose()
  }
  const removing = useRemoveFamilyMember(member, close)
  const isBusy = renaming.isStill || removing.isStill
  return (
    <Sheet open onOpenChange={(open) => !open && !isBusy && close()}>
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
        <FamilyMemberEditor member={member} form={form} renaming={renaming} removing={removing} />
      </SheetContent>
    </Sheet>
  )
}

function FamilyMemberEditor({ member, form, renaming, removing }: RenamingProps & RemovingProps) {
  return (
    <>
      <MemberRow member={member} className="flex-none pe-tap ps-0" />
      <div className={`${sheetBodyClass} flex flex-col gap-4 py-2 [overflow-wrap:anywhere]`}>
        <MemberHint member={member} />
        <Renaming member={member} form={form} renaming={renaming} />
        <Removing member={member} removing={removing} />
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
  form: ReturnType<typeof useRecordForm<MemberName>>
  renaming: ReturnType<typeof useRenameFamilyMember>
}

function Renaming({ member, form, renaming }: RenamingProps) {
  const { t } = useTranslation('family')
  const text = form.values.label
  const label = text.trim()
  // After no answer another name may still take the place of this one.
  const isChanged = label !== '' && (label !== member.label || renaming.isUnsure)
  const save = (event: SyntheticEvent) => {
    event.preventDefault()
    if (isChanged) void renaming.rename(text)
  }
  return (
    <form onSubmit={save} className="flex flex-col gap-4">
      <UnsavedNote isShown={form.isReturned} />
      <LabelField
        label={t('member.labelLabel')}
        value={text}
        readOnly={renaming.isStill}
        onChange={(typed) => form.change({ label: typed })}
      />
      {isChanged && (
        <>
          <ProblemNotice isUnsure={renaming.isUnsure}>{renaming.problem}</ProblemNotice>
          <AppButton
            type="submit"
            variant="brand"
            size="sm"
            className="self-start"
            busy={renaming.isBusy}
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
  removing: ReturnType<typeof useRemoveFamilyMember>
}

function Removing(props: RemovingProps) {
  const { t } = useTranslation('family')
  const [step, setStep] = useState<'offered' | 'asked' | 'kept'>('offered')
  const keep = () => {
    setStep('kept')
    props.removing.discard()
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

function RemoveQuestion({ member, removing, onKeep }: RemovingProps & { onKeep(): void }) {
  const { t } = useTranslation('family')
  const heading = useArrivalFocus()
  return (
    <div className="flex flex-col gap-2 border-t border-hairline pt-4">
      <h3 ref={heading} tabIndex={-1} className="font-bold text-heading outline-none">
        {t('member.removeTitle', { label: member.label })}
      </h3>
      <p className="text-small text-text-secondary">{t('member.removeBody')}</p>
      <ProblemNotice isUnsure={removing.isUnsure}>{removing.problem}</ProblemNotice>
      <div className="mt-1 flex gap-2">
        <AppButton
          variant="danger"
          size="sm"
          busy={removing.isBusy}
          onClick={() => void removing.remove()}
        >
          {t('member.removeConfirm')}
        </AppButton>
        <AppButton size="sm" disabled={removing.isStill} onClick={onKeep}>
          {t('member.removeCancel')}
        </AppButton>
      </div>
    </div>
  )
}
