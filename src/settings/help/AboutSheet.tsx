import { FileText, ShieldCheck } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { openLegalDoc } from '#account/legal/legal-route.ts'
import { APP_VERSION_INFO, BUNDLE_VERSION } from '#core/config/profile.ts'
import { useNativeAppInfo } from '#core/config/use-native-app-info.ts'
import type { Persona } from '#core/persona/model.ts'
import { BrandTile } from '#ui/brand/BrandTile.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { SettingsRow } from '../page/SettingsRow.tsx'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'

export function AboutSheet({ persona, ...sheet }: SheetProps & { persona: Persona }) {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const shell = useNativeAppInfo()
  return (
    <SettingsSheet {...sheet} title={t('v1.rowAbout')} note={t('v1.aboutBody')} hideNote>
      <div className="flex items-center gap-3">
        <BrandTile className="text-[48px]" />
        <div>
          <p className="text-lead font-bold leading-tight text-heading">Quorel</p>
          <MutedText>
            {t('v1.versionLabel')} <bdi dir="ltr">{APP_VERSION_INFO.version}</bdi>
          </MutedText>
        </div>
      </div>
      <p className="text-micro text-text-muted">
        {t('v1.versionBundle')} <bdi dir="ltr">{BUNDLE_VERSION}</bdi>
        {shell && (
          <>
            {` · ${t('v1.versionShell')} `}
            <bdi dir="ltr" className="whitespace-nowrap">{`${shell.version} (${shell.build})`}</bdi>
          </>
        )}
      </p>
      <SecondaryText>{t('v1.aboutBody')}</SecondaryText>
      <ListGroup variant="list">
        <SettingsRow
          icon={<FileText />}
          label={t('v1.termsTitle')}
          onClick={() => openLegalDoc('terms', persona, navigate)}
        />
        <SettingsRow
          icon={<ShieldCheck />}
          label={t('v1.privacyTitle')}
          onClick={() => openLegalDoc('privacy', persona, navigate)}
        />
      </ListGroup>
    </SettingsSheet>
  )
}
