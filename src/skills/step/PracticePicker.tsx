import type { KeyboardEvent } from 'react'
import type { NodePractice } from '../api/records.ts'
import { optionAfterKey } from './rules.ts'
import { OptionText, OptionTick, optionCardClass } from './StepParts.tsx'

interface PracticePickerProps {
  label: string
  practices: readonly NodePractice[]
  selected: string | undefined
  onSelect: (practiceKey: string) => void
}

export function PracticePicker({ label, practices, selected, onSelect }: PracticePickerProps) {
  function move(event: KeyboardEvent<HTMLElement>, from: number): void {
    const option = event.currentTarget
    const rightToLeft = getComputedStyle(option).direction === 'rtl'
    const to = optionAfterKey(event.key, from, practices.length, rightToLeft)
    const practice = to === null ? undefined : practices[to]
    if (to === null || !practice) return
    event.preventDefault()
    onSelect(practice.key)
    option.parentElement?.querySelectorAll('button')[to]?.focus()
  }

  return (
    <div role="radiogroup" aria-label={label} className="grid gap-2">
      {practices.map((practice, index) => {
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
            onKeyDown={(event) => move(event, index)}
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
