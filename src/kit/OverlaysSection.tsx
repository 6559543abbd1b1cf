import { OverlaySchemeContext } from '#ui/overlays/overlay-context.ts'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { ScrollArea } from '#ui/screen/ScrollArea.tsx'
import { BodyText, MutedText } from '#ui/text/StyledText.tsx'
import { KitBlock } from './KitBlock.tsx'
import { KitPanels } from './KitPanels.tsx'
import { KitSheets } from './KitSheets.tsx'
import { KitSideSheet } from './KitSideSheet.tsx'
import { useOverlayTexts } from './overlay-texts.ts'

const refresh = () => new Promise((resolve) => setTimeout(resolve, 1000))

export function OverlaysSection() {
  const text = useOverlayTexts()
  return (
    <>
      <KitBlock title="ConfirmSheet · ActionSheet · DetailSheet · useFocusTrap">
        <KitSheets />
      </KitBlock>
      <KitBlock title="Sheet · Drawer · Dialog · AlertDialog">
        <KitPanels />
      </KitBlock>
      <KitBlock title="The live stage: its sheets are dark, too">
        <OverlaySchemeContext value="qu-live">
          <div className="qu-live rounded-sheet p-6">
            <KitSideSheet side="bottom" label={text.stage} />
          </div>
        </OverlaySchemeContext>
      </KitBlock>
      <KitBlock title="PullToRefresh · ScrollArea">
        <PullToRefresh
          testId="kit-pull"
          onRefresh={refresh}
          className="rounded-card border border-hairline bg-card p-6"
        >
          <MutedText>{text.pull}</MutedText>
        </PullToRefresh>
        <ScrollArea className="h-40 rounded-card border border-hairline bg-card">
          <div className="space-y-4 p-4">
            <BodyText>{text.step}</BodyText>
            <BodyText>{text.languageNote}</BodyText>
            <BodyText>{text.step}</BodyText>
            <BodyText>{text.languageNote}</BodyText>
          </div>
        </ScrollArea>
      </KitBlock>
    </>
  )
}
