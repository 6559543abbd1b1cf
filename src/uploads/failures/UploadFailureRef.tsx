import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { type UploadFailure, uploadRefCode } from './upload-failure.ts'
import '../texts.ts'

interface UploadFailureRefProps {
  failure: UploadFailure | null | undefined
  className?: string
}

/** What people quote to support, under the text of a failed upload. */
export function UploadFailureRef({ failure, className }: UploadFailureRefProps) {
  const { t } = useTranslation()
  const code = uploadRefCode(failure)
  if (!code) return null
  return (
    <MutedText data-testid="upload-failure-ref" className={mergeClassNames('mt-1', className)}>
      {t('upload.refLabel')} <bdi dir="ltr">{code}</bdi>
    </MutedText>
  )
}
