import { MessageCircle } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { toast } from '#ui/toast.ts'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

export function StatusSection() {
  const text = useKitTexts()
  const loading = useTranslation().t('states.loading')
  return (
    <>
      <KitBlock title="Notice: info · sage · warning · error">
        <Notice>{text.sessionOnline}</Notice>
        <Notice tone="sage">{text.practiceDone}</Notice>
        <Notice tone="warning">{text.careEnds}</Notice>
        <Notice tone="error" role="alert">
          {text.chatsFailed}
        </Notice>
      </KitBlock>
      <KitBlock title="EmptyState">
        <Card padded={false}>
          <EmptyState
            icon={<MessageCircle />}
            title={text.noMessages}
            body={text.sayHello}
            action={<AppButton>{text.writeMessage}</AppButton>}
          />
        </Card>
      </KitBlock>
      <KitBlock title="LoadFailedPanel">
        <Card padded={false}>
          <LoadFailedPanel onRetry={() => toast(text.tryLater)} />
        </Card>
      </KitBlock>
      <KitBlock title="Skeleton: text · row · card · Spinner">
        <Skeleton aria-label={loading} />
        <Skeleton aria-label={loading} variant="row" lines={2} />
        <Skeleton aria-label={loading} variant="card" lines={1} />
        <Spinner label={loading} className="text-teal" />
      </KitBlock>
    </>
  )
}
