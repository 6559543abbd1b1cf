import type { KeyboardEvent } from 'react'
import { moveAmongRadios } from '#ui/controls/radio-keys.ts'
import type { NodePractice } from '../api/records.ts'
import { OptionText, OptionTick, optionCardClass } from './StepParts.tsx'

interface PracticePickerProps {
  label: string
  practices: readonly NodePractice[]
  selected: string | undefined
  onSelect: (practiceKey: string) => void
}

export function PracticePicker({ label, practices, selected, onSelect }: PracticePickerProps) {
  function move(event: KeyboardEvent<HTMLElement>): void {
    const to = moveAmongRadios(event)
    const practice = to === null ? undefined : practices[to]
    if (practice) onSelect(practice.key)
  }

  return (
    <div role="radiogroup" aria-label={label} className="grid gap-2">
      {practices.map((practice) => {
        const isChosen = practice.key === selected
        return (
          // biome-ignore lint/a11y/useSemanticElements: the browsers' own know no Home or End, and not all go round.
          <button
            key={practice.key}
            type="button"
            role="radio"
            aria-checked={isChosen}
            tabIndex={isChosen ? 0 : -1}
            onClick={() => onSelect(practice.key)}
            onKeyDown={move}
            className={`${optionCardClass(isChosen)} ${isChosen ? '' : 'hover:bg-page'}`}
          >
            <OptionText title={practice.title}>
              {isChosen ? (
                <PracticeDetail practice={practice} />
              ) : (
                <span className="line-clamp-2 text-small text-text-secondary">
                  <bdi>{practice.how}</bdi>
                </span>
              )}
            </OptionText>
            <OptionTick isChosen={isChosen} />
          </button>
        )
      })}
    </div>
  )
}

export function PracticeDetail({ practice: { how, dose } }: { practice: NodePractice }) {
  return (
    <>
      {how && (
        <span className="text-small text-text-secondary">
          <bdi>{how}</bdi>
        </span>
      )}
      {dose && (
        <span className="text-caption text-text-muted">
          <bdi>{dose}</bdi>
        </span>
      )}
    </>
  )
}
