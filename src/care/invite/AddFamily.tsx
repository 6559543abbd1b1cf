/*
 * Offers a practitioner two ways to reach a family, as plain buttons or as a sheet. Inviting is
 * left to the caller through `onInvite`, while entering a code goes straight to `REDEEM_PATH`.
 */
import { KeyRound, Plus, QrCode } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { REDEEM_PATH } from './link.ts'
import '#care/practitioner-texts.ts'

/** The two ways to a first client. */
export function InviteFamilyButtons({ onInvite }: { onInvite: () => void }) {
  const { t } = useTranslation('care')
  const navigate = useNavigate()
  return (
    <div className="flex w-72 max-w-full flex-col gap-2">
      <AppButton variant="primary" size="lg" onClick={onInvite}>
        <Plus aria-hidden="true" size={20} />
        {t('practitioner.invite')}
      </AppButton>
      <AppButton variant="text" onClick={() => void navigate(REDEEM_PATH)}>
        {t('practitioner.enterCode')}
      </AppButton>
    </div>
  )
}

interface AddFamilySheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onInvite: () => void
}

/**
 * Everything but `onInvite` is passed on as it is, so the caller alone holds whether the sheet is
 * open.
 */
export function AddFamilySheet({ onInvite, ...sheet }: AddFamilySheetProps) {
  const { t } = useTranslation('care')
  const navigate = useNavigate()
  return (
    <ActionSheet
      {...sheet}
      title={t('practitioner.addTitle')}
      options={[
        {
          key: 'invite',
          icon: <QrCode />,
          title: t('practitioner.invite'),
          caption: t('practitioner.inviteCaption'),
          onSelect: onInvite,
        },
        {
          key: 'enter',
          icon: <KeyRound />,
          title: t('practitioner.enterCode'),
          caption: t('practitioner.enterCodeCaption'),
          // `navigate` may return a promise; `void` marks that nothing waits for it.
          onSelect: () => void navigate(REDEEM_PATH),
        },
      ]}
    />
  )
}
