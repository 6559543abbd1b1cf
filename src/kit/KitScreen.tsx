/*
 * Builds a screen as a column of header, scrolling list and optional footer, filling the height
 * its parent gives it. The list takes the space that is left and may shrink below its content,
 * which makes it scroll instead of pushing the footer out. The chip above the rows mounts and
 * unmounts the footer, so the list can be seen at both heights.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useKitTexts } from './kit-texts.ts'

/**
 * The numbers 1 to 40, made once: the index starts at 0, so one is added. They are both the keys
 * and the numbers in the row titles.
 */
const ROWS = Array.from({ length: 40 }, (_, index) => index + 1)

/** A whole screen: a header, a long list that scrolls as a chat does, and a footer to pin. */
export function KitScreen() {
  const text = useKitTexts()
  // Passed to localizeDigits for the row numbers, so that they follow the language of the texts.
  const { language } = useTranslation().i18n
  const navigate = useNavigate()
  const [hasFooter, setFooter] = useState(true)
  return (
    <div className="flex h-full min-h-0 flex-col">
      <ScreenHeader
        title={text.medications}
        subtitle={<DotJoined parts={[text.nika, text.threeMedications]} />}
        backLabel={text.back}
        onBack={() => void navigate(-1)}
      />
      <div data-chat-scroller className="min-h-0 flex-1 overflow-y-auto px-gutter py-3">
        <Chip pressed={hasFooter} onClick={() => setFooter(!hasFooter)} className="mb-3">
          {text.showFooter}
        </Chip>
        <ListGroup>
          {ROWS.map((row) => (
            <ListRow key={row} title={`${text.practice} ${localizeDigits(row, language)}`} />
          ))}
        </ListGroup>
      </div>
      {hasFooter && (
        <PinnedFooter>
          <AppButton variant="primary" size="lg" block>
            {text.logMedication}
          </AppButton>
        </PinnedFooter>
      )}
    </div>
  )
}
