import {
  BodyText,
  Eyebrow,
  MutedText,
  ScreenTitle,
  SecondaryText,
  SectionTitle,
} from '#ui/text/StyledText.tsx'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

const SWATCHES = {
  page: 'bg-page text-text',
  card: 'bg-card text-text',
  'cream-warm': 'bg-cream-warm text-text',
  hairline: 'bg-hairline text-text',
  brand: 'bg-brand text-on-dark',
  own: 'bg-own text-on-dark',
  teal: 'bg-teal text-on-dark',
  honey: 'bg-honey text-brand',
}

const TONES = {
  sage: 'border-sage-border bg-sage-tint text-sage-text',
  info: 'border-info-border bg-info-tint text-info-text',
  warning: 'border-warning-border bg-warning-tint text-warning-text',
  error: 'border-error-border bg-error-tint text-error-text',
}

export function PaletteSection() {
  const text = useKitTexts()
  return (
    <>
      <KitBlock title="Surfaces, brand, accents" className="wide:col-span-5">
        <div className="grid grid-cols-4 gap-2">
          {Object.entries(SWATCHES).map(([name, look]) => (
            <div
              key={name}
              lang="en"
              className={`flex h-[4.5rem] items-end rounded-field px-2.5 py-2 text-micro font-medium shadow-[inset_0_0_0_1px_var(--qu-hairline)] ${look}`}
            >
              {name}
            </div>
          ))}
        </div>
      </KitBlock>
      <KitBlock title="Tones" className="wide:col-span-3">
        {Object.entries(TONES).map(([name, look]) => (
          <div
            key={name}
            className={`flex items-center justify-between rounded-sm border px-3 py-1.5 font-semibold ${look}`}
          >
            {text.calm}
            <span lang="en" className="text-micro font-medium">
              {name}
            </span>
          </div>
        ))}
      </KitBlock>
      <KitBlock title="Text styles">
        <div>
          <Eyebrow>Eyebrow</Eyebrow>
          <ScreenTitle as="p">{text.growthPath}</ScreenTitle>
        </div>
        <SectionTitle as="p">{text.practice}</SectionTitle>
        <BodyText>{text.start}</BodyText>
        <SecondaryText>{text.start}</SecondaryText>
        <MutedText>{text.tenMinutes}</MutedText>
      </KitBlock>
    </>
  )
}
