import { Check, RotateCw, Search } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Button } from '#ui/controls/Button.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

const line = 'flex flex-wrap items-center gap-2.5'

export function ButtonsSection() {
  const text = useKitTexts()
  const { language } = useTranslation().i18n
  const variants = [
    ['primary', text.sendCode],
    ['brand', text.confirm],
    ['outline', text.cancel],
    ['text', text.later],
    ['danger', text.deleteGroup],
    ['danger-outline', text.leave],
  ] as const
  return (
    <>
      <KitBlock
        title="AppButton: lg 52 · md 44 · sm 36"
        className="medium:col-span-12 wide:col-span-8"
      >
        {(['lg', 'md', 'sm'] as const).map((size) => (
          <div key={size} className={`${line} wide:justify-between`}>
            {variants.map(([variant, label]) => (
              <AppButton key={variant} variant={variant} size={size}>
                {label}
              </AppButton>
            ))}
          </div>
        ))}
        <div className={line}>
          <AppButton variant="primary" busy>
            {text.sending}
          </AppButton>
          <AppButton>
            <RotateCw aria-hidden="true" size={20} />
            {text.retry}
          </AppButton>
          <AppButton variant="brand" disabled>
            {text.disabled}
          </AppButton>
        </div>
        <AppButton variant="primary" size="lg" block>
          {text.logMedication}
        </AppButton>
      </KitBlock>
      <KitBlock title="Button: 36 · 32 · 40 · icon">
        <div className={line}>
          <Button>{text.open}</Button>
          <Button variant="primary">{text.join}</Button>
          <Button variant="destructive">{text.remove}</Button>
          <Button disabled>{text.disabled}</Button>
        </div>
        <div className={line}>
          <Button variant="outline">{text.edit}</Button>
          <Button variant="secondary">{text.details}</Button>
          <Button variant="ghost">{text.close}</Button>
          <Button variant="link" asChild>
            <a href="/kit">{text.more}</a>
          </Button>
        </div>
        <div className={line}>
          <Button size="sm">{text.small}</Button>
          <Button size="lg">{text.large}</Button>
          <Button size="icon" variant="outline" aria-label={text.search}>
            <Search />
          </Button>
          <Button variant="outline" aria-invalid="true">
            {text.retry}
          </Button>
        </div>
      </KitBlock>
      <ChipsBlock />
      <KitBlock title="Badge">
        <div className={line}>
          <Badge>{text.draft}</Badge>
          <Badge tone="sage" icon={<Check />}>
            {text.verified}
          </Badge>
          <Badge tone="info">{text.host}</Badge>
        </div>
        <div className={line}>
          <Badge tone="warning">{localizeDigits(2, language)}</Badge>
          <Badge tone="warning">{text.deletionPending}</Badge>
          <Badge tone="muted">{text.notYet}</Badge>
        </div>
        <div className={line}>
          <Badge tone="honey">{text.soon}</Badge>
          <Badge tone="success" icon={<Check />}>
            {text.done}
          </Badge>
          <Badge tone="error">{text.overdue}</Badge>
          <Badge tone="dark">{text.hereNow}</Badge>
        </div>
      </KitBlock>
    </>
  )
}

function ChipsBlock() {
  const text = useKitTexts()
  const [chosen, setChosen] = useState<string | null>('thisWeek')
  const [period, setPeriod] = useState('thisWeek')
  return (
    <KitBlock title="Chip">
      <div className={line}>
        <Chip>{text.speech}</Chip>
        <Chip tone="sage" icon={<Check />}>
          {text.done}
        </Chip>
        <Chip tone="info">{text.online}</Chip>
        <Chip tone="warning">{text.waiting}</Chip>
        <Chip tone="dashed">{text.family}</Chip>
      </div>
      <div className={line}>
        {(['thisWeek', 'lastMonth', 'all'] as const).map((key) => (
          <Chip
            key={key}
            pressed={key === chosen}
            icon={key === chosen && <Check />}
            onClick={() => setChosen(key === chosen ? null : key)}
          >
            {text[key]}
          </Chip>
        ))}
        <Chip disabled onClick={() => setChosen(null)}>
          {text.disabled}
        </Chip>
      </div>
      <div role="radiogroup" aria-label={text.period} className={line}>
        {(['thisWeek', 'lastMonth'] as const).map((key) => (
          <Chip
            key={key}
            role="radio"
            pressed={key === period}
            icon={key === period && <Check />}
            onClick={() => setPeriod(key)}
          >
            {text[key]}
          </Chip>
        ))}
      </div>
    </KitBlock>
  )
}
