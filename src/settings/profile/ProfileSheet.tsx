/*
 * Lets the user change their photo and display name. The photo has its own controls, while the
 * name goes through a form. Typed text lives in `unsentNames`, outside the components, and
 * `useWrite` sends it under `NAME_SUBJECT`. After a save the answer is put into the profile first,
 * and then the form lets go of what was sent. Stepping back drops an unsent name unless its write
 * is running.
 */
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { initialsOf } from '#account/avatar/initials.ts'
import { PhotoControls } from '#account/avatar/PhotoControls.tsx'
import { type ProfileChange, profileWrite, showInProfile } from '#account/avatar/save-profile.ts'
import { useAccountPhoto } from '#account/avatar/use-account-photo.ts'
import { useIdentityMe } from '#core/cache/identity.ts'
import { keepChanges } from '#core/page/kept-changes.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { writes } from '#core/writes/writes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { UnsavedNote } from '#ui/status/UnsavedNote.tsx'
import { toast } from '#ui/toast.ts'
import { useRecordForm } from '#ui/use-record-form.ts'
import { useStepBack } from '#ui/use-step-back.ts'
import { useWrite } from '#ui/use-write.ts'
import { uploadRefLabel } from '#uploads/failures/upload-failure.ts'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'

interface Names {
  displayName: string
}

/**
 * At module level, so that it outlives the form; 'me' is the one record used in it.
 */
const unsentNames = keepChanges<Names>()
/**
 * Names the write both for `useWrite` and for the lookup on stepping back. If the two differed, a
 * running save wouldn't be found there.
 */
const NAME_SUBJECT = 'account name'

export function ProfileSheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  const { t: common } = useTranslation()
  const savedName = accountDisplayName(useIdentityMe().data)
  // Listens here, because the form goes with its sheet. A name that is on its way may yet be refused.
  useStepBack(() => {
    // No write at all gives undefined here, so the text is dropped in that case too.
    if (writes.store.getState().writes.get(NAME_SUBJECT)?.phase !== 'running')
      unsentNames.discard('me')
  })

  const photo = useAccountPhoto('settings-avatar', {
    onUploaded: () => toast.success(t('v1.savedToast')),
    // `photo` is read only when an upload fails, after it has been assigned. The written return
    // type keeps TypeScript from having to infer `photo` from itself.
    onUploadFailed: (failure): void =>
      toast.error(photo.failureText(failure), { description: uploadRefLabel(common, failure) }),
    onRemoveFailed: () => toast.error(t('errors.title')),
  })

  return (
    <SettingsSheet {...sheet} title={t('v1.profileKind')} note={t('v1.nameHelp')} hideNote>
      <div className="pt-1">
        <PhotoControls
          photo={photo}
          fallback={initialsOf(savedName) || '·'}
          say={(text) => t(`v1.${text}`)}
        />
      </div>
      <FieldHint>{t('v1.photoNote')}</FieldHint>
      <NameForm savedName={savedName} />
    </SettingsSheet>
  )
}

/** What is typed stays while the sheet is closed, and goes when the person leaves the settings. */
function NameForm({ savedName }: { savedName: string }) {
  const { t } = useTranslation('settings')
  const id = useId()
  const saving = useWrite<ProfileChange, Partial<Names>>(NAME_SUBJECT, {
    about: t('v1.nameLabel'),
    failed: t('errors.title'),
    // A function, because `form` is declared below and itself needs `saving`; reading it directly
    // here would throw.
    holds: (): Partial<Names> => form.touched,
    onSaved({ result, carries }) {
      showInProfile(result)
      toast.success(t('v1.savedToast'))
      form.discard(carries)
    },
  })
  const form = useRecordForm(unsentNames, 'me', { displayName: savedName }, saving)
  const name = form.values.displayName

  function save() {
    const token = currentAccessToken()
    const displayName = name.trim()
    // A name of nothing but spaces, or a missing token, sends nothing.
    if (!token || !displayName) return
    // The trimmed name is what gets saved, and the text as typed travels along for the form: ' Ana
    // ' is saved as 'Ana', while ' Ana ' is what `onSaved` hands to `discard`.
    void saving.write(profileWrite(token, { displayName }, { displayName: name }))
  }

  return (
    <form
      className="flex flex-col gap-2 pt-2"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault()
        save()
      }}
    >
      <UnsavedNote isShown={form.isReturned} />
      <FieldLabel htmlFor={id}>{t('v1.nameLabel')}</FieldLabel>
      <input
        id={id}
        type="text"
        autoComplete="name"
        aria-describedby={`${id}-hint`}
        value={name}
        readOnly={saving.isStill}
        className={`${fieldInputClass()} [unicode-bidi:plaintext]`}
        onChange={(event) => form.change({ displayName: event.target.value })}
      />
      <FieldHint id={`${id}-hint`}>{t('v1.nameHelp')}</FieldHint>
      <ProblemNotice isUnsure={saving.isUnsure}>{saving.problem}</ProblemNotice>
      <AppButton
        type="submit"
        variant="brand"
        size="lg"
        block
        busy={saving.isBusy}
        disabled={!name.trim()}
        className="mt-3"
      >
        {t('v1.save')}
      </AppButton>
    </form>
  )
}
