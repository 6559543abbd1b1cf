/*
 * Lays out the sections of the kit in one grid under a header that can switch the language. The
 * sections take no props, so each brings its own texts and state. The grid has one column on
 * narrow screens and twelve from medium up, where a KitBlock takes 6 by default, two to a row, and
 * 4 on wide screens, three to a row. KitScreen fills the height of its parent, so it sits in a box
 * of fixed height; without that its list would have nothing to scroll within.
 */
import { currentLanguage, setLanguage } from '#core/language/language.ts'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { SecondaryText } from '#ui/text/StyledText.tsx'
import { ButtonsSection } from './ButtonsSection.tsx'
import { ComposerSection } from './ComposerSection.tsx'
import { FieldsSection } from './FieldsSection.tsx'
import { KitBlock } from './KitBlock.tsx'
import { KitScreen } from './KitScreen.tsx'
import { useKitTexts } from './kit-texts.ts'
import { ListsSection } from './ListsSection.tsx'
import { MarksSection } from './MarksSection.tsx'
import { MediaSection } from './MediaSection.tsx'
import { MessagesSection } from './MessagesSection.tsx'
import { OverlaysSection } from './OverlaysSection.tsx'
import { PaletteSection } from './PaletteSection.tsx'
import { SoundSection } from './SoundSection.tsx'
import { StatusSection } from './StatusSection.tsx'

/** Every part of the kit in every state, to be looked at. For development and tests only. */
export function KitPage() {
  const text = useKitTexts()
  // Anything but 'fa' leads to 'fa', so the button goes back and forth between two languages. It
  // is also the lang of the button, whose label is meant to be read in the language it leads to.
  const otherLanguage = currentLanguage() === 'fa' ? 'en' : 'fa'
  return (
    <main className="mx-auto max-w-[85rem] px-gutter py-8 medium:px-14 medium:py-14">
      <header className="flex flex-wrap items-end justify-between gap-4 pb-7">
        <h1>
          <BrandWordmark className="text-[2.75rem]" />
        </h1>
        <SecondaryText className="max-w-[46ch]">{text.tagline}</SecondaryText>
        <AppButton lang={otherLanguage} onClick={() => setLanguage(otherLanguage)}>
          {text.otherLanguage}
        </AppButton>
      </header>
      <div className="grid grid-cols-1 gap-x-8 gap-y-10 medium:grid-cols-12">
        <PaletteSection />
        <ButtonsSection />
        <FieldsSection />
        <StatusSection />
        <ListsSection />
        <MarksSection />
        <MediaSection />
        <MessagesSection />
        <ComposerSection />
        <OverlaysSection />
        <SoundSection />
        <KitBlock title="ScreenHeader · data-chat-scroller · PinnedFooter">
          <div className="h-[30rem] overflow-hidden rounded-sheet border border-hairline">
            <KitScreen />
          </div>
        </KitBlock>
      </div>
    </main>
  )
}
