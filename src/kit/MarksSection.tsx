import { Hand, LogOut, Mic, User } from 'lucide-react'
import { Avatar, AvatarFallback } from '#ui/avatar/Avatar.tsx'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { BrandTile } from '#ui/brand/BrandTile.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Button } from '#ui/controls/Button.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

export function MarksSection() {
  const text = useKitTexts()
  const people = [
    { name: text.maryam, caption: text.host, tone: 'sage' },
    { name: text.sara, caption: text.speaker, tone: 'honey' },
  ] as const
  return (
    <>
      <KitBlock title="Avatar · BrandRoundMark · BrandTile">
        <div className="flex flex-wrap items-center gap-2.5 text-[2.5rem]">
          <PersonAvatar name={text.maryam} />
          <PersonAvatar name={text.sara} tone="honey" />
          <PersonAvatar name={text.connected} tone="info" />
          <PersonAvatar name={text.nika} tone="error" />
          <Avatar tone="neutral" aria-hidden="true">
            <AvatarFallback>
              <User />
            </AvatarFallback>
          </Avatar>
          <PersonAvatar name={text.nika} src="/favicon-48.png" size={56} />
          <PersonAvatar name={text.nika} src="data:image/png," size={36} />
          <BrandRoundMark />
          <BrandTile />
        </div>
      </KitBlock>
      <KitBlock title="Live stage: always dark">
        <div className="qu-live grid gap-3.5 rounded-sheet p-5">
          <div className="grid grid-cols-2 gap-3">
            {people.map(({ name, caption, tone }) => (
              <Card key={name} className="grid justify-items-center gap-2 text-center text-small">
                <PersonAvatar name={name} tone={tone} size={56} />
                <span>
                  {name}
                  <span className="block text-micro text-text-secondary">{caption}</span>
                </span>
              </Card>
            ))}
          </div>
          <div className="flex flex-wrap justify-center gap-2.5">
            <Button size="icon" variant="secondary" aria-label={text.off}>
              <Mic />
            </Button>
            <Button size="icon" variant="secondary" aria-label={text.join}>
              <Hand />
            </Button>
            <Button>{text.open}</Button>
            <AppButton size="sm" variant="danger-outline">
              <LogOut aria-hidden="true" size={18} className="rtl:-scale-x-100" />
              {text.leave}
            </AppButton>
          </div>
        </div>
      </KitBlock>
    </>
  )
}
