/*
 * Draws the form in which a family sets what a practitioner may do: a level, the parts it covers
 * and an optional label. The access itself lives with the caller; each edit hands back a whole new
 * access through `onChange`. Whether the parts are being narrowed travels separately, because an
 * empty `branches` already means every part and so cannot also mean "some, but none picked yet".
 * The caller passes both to `isAccessChoiceComplete` before it sends, and `AccessFormNotes` shows
 * the outcome next to any problem.
 */
import { useEffect, useId, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { useSkillsMap } from '#skills/api/skills-map.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import {
  CARE_BRANCHES_MAX,
  CARE_LABEL_MAX,
  CARE_LEVELS,
  type CareAccess,
  type CareChild,
  DEFAULT_CARE_ACCESS,
} from '../api/records.ts'

/**
 * Keys of translations, not labels: what gets stored is the translated text.
 */
const CARE_LABEL_SUGGESTIONS = ['speech', 'occupational', 'psychologist'] as const

/** "Only some parts" without a part would be sent as every part. */
export function isAccessChoiceComplete({ branches }: CareAccess, narrowing: boolean): boolean {
  // Narrowing with [] gives false, narrowing with ['motor'] gives true, and without narrowing []
  // is a full answer that gives true.
  return !narrowing || branches.length > 0
}

interface CareAccessFormProps {
  /**
   * Always the complete access; an empty `branches` stands for every part and a null `label` for
   * no label.
   */
  access: CareAccess
  onChange: (access: CareAccess) => void
  /** Only some parts are to be seen. */
  narrowing: boolean
  onNarrowingChange: (narrowing: boolean) => void
  /** The form then shows what is on its way, and takes nothing that would not be part of it. */
  isStill: boolean
}

/** What a practitioner may do, on which parts, and under which name. */
export function CareAccessForm({
  access,
  onChange,
  narrowing,
  onNarrowingChange,
  isStill,
}: CareAccessFormProps) {
  const { t } = useTranslation('care')
  const id = useId()
  // Merges into the access of this render, so two calls in one event would both start from the
  // same value and the second would undo the first. Put fields that change together into one call.
  const change = (changed: Partial<CareAccess>) => onChange({ ...access, ...changed })
  // What is on its way may have been narrowed before this opening.
  const isNarrowed = narrowing || access.branches.length > 0
  return (
    <fieldset disabled={isStill} className="grid min-w-0 gap-6 py-2">
      <div className="grid gap-2">
        <FieldLabel id={`${id}-level`}>{t('access.levelTitle')}</FieldLabel>
        <ChoiceList
          labelledBy={`${id}-level`}
          chosen={access.level}
          disabled={isStill}
          onChoose={(level) => change({ level })}
          choices={CARE_LEVELS.map((level) => {
            const body = t(`level.${level}.body`)
            return {
              value: level,
              title: t(`level.${level}.title`),
              caption:
                level === DEFAULT_CARE_ACCESS.level ? `${body} ${t('access.default')}` : body,
            }
          })}
        />
      </div>

      <fieldset aria-labelledby={`${id}-parts`} className="grid min-w-0 gap-3">
        <FieldLabel id={`${id}-parts`}>{t('access.branchesTitle')}</FieldLabel>
        <div className="flex flex-wrap gap-x-2 gap-y-3">
          <Chip
            pressed={!isNarrowed}
            onClick={() => {
              // Both steps are needed, since `isNarrowed` stays true as long as either the flag or
              // a picked part remains. The picked parts are dropped, so going back to "some"
              // starts with none.
              onNarrowingChange(false)
              change({ branches: [] })
            }}
          >
            {t('access.branchesAll')}
          </Chip>
          <Chip pressed={isNarrowed} onClick={() => onNarrowingChange(true)}>
            {t('access.branchesSome')}
          </Chip>
        </div>
        {isNarrowed ? (
          <BranchChoice
            chosen={access.branches}
            onChange={(branches) => {
              // Without the last part, the choice must not turn into "every part".
              onNarrowingChange(true)
              change({ branches })
            }}
            isStill={isStill}
          />
        ) : (
          <FieldHint>{t('access.branchesAllNote')}</FieldHint>
        )}
      </fieldset>

      <div className="grid gap-3">
        <TextField
          label={t('access.labelTitle')}
          hint={t('access.labelNote')}
          placeholder={t('access.labelPlaceholder')}
          autoComplete="off"
          maxLength={CARE_LABEL_MAX}
          value={access.label ?? ''}
          onChange={(label) => change({ label: label || null })}
        />
        <div className="flex flex-wrap gap-x-2 gap-y-3">
          {CARE_LABEL_SUGGESTIONS.map((key) => {
            // The chip compares texts: typing the same words by hand presses it too, while a label
            // saved in another language leaves it unpressed.
            const label = t(`access.labelSuggest.${key}`)
            return (
              <Chip key={key} pressed={access.label === label} onClick={() => change({ label })}>
                {label}
              </Chip>
            )
          })}
        </div>
      </div>
    </fieldset>
  )
}

interface BranchChoiceProps {
  chosen: readonly string[]
  onChange: (branches: string[]) => void
  isStill: boolean
}

/**
 * Offers the parts of the skills map as checkboxes. It keeps no selection of its own and reports
 * the whole new list of keys on each tick.
 */
function BranchChoice({ chosen, onChange, isStill }: BranchChoiceProps) {
  const { t } = useTranslation('care')
  const { data: branches, isFetching, refetch } = useSkillsMap()
  // Parts that are already loaded stay on show even if a later read fails, so the two states below
  // are for having nothing to list.
  if (!branches) {
    // Tested before the failure, so that a retry brings back the skeleton instead of leaving the
    // old error standing.
    if (isFetching) return <Skeleton aria-label={t('loading')} />
    return <ReadFailed message={t('access.branchesFailed')} onRetry={refetch} />
  }
  return (
    <ListGroup>
      {branches.map(({ key, title }) => (
        <ChoiceRow
          key={key}
          type="checkbox"
          title={<bdi>{title}</bdi>}
          checked={chosen.includes(key)}
          disabled={isStill}
          onChange={(isChosen) => {
            const others = chosen.filter((other) => other !== key)
            // Taking the key out first prevents duplicates, and adding it last makes it the one
            // that is cut at the limit: with CARE_BRANCHES_MAX parts chosen, one more tick returns
            // the same list and the box stays empty. Chosen keys that the map does not list are
            // kept and count towards the limit.
            onChange(isChosen ? [...others, key].slice(0, CARE_BRANCHES_MAX) : others)
          }}
        />
      ))}
    </ListGroup>
  )
}

interface AccessFormNotesProps {
  child: CareChild
  problem: string | null
  /**
   * The caller works this out with `isAccessChoiceComplete`: narrowing is on, but no part is
   * picked.
   */
  narrowingEmpty: boolean
}

/**
 * Stands below the form and says for which child the access is, what went wrong, and that a part
 * is still to be picked.
 */
export function AccessFormNotes({ child, problem, narrowingEmpty }: AccessFormNotesProps) {
  const { t } = useTranslation('care')
  const notice = useRef<HTMLDivElement>(null)
  // The button is pinned, so the end of the form may be far out of sight.
  useEffect(() => {
    // Runs when the text of the problem changes, so the same message twice in a row scrolls once
    // unless it was cleared in between.
    if (problem) notice.current?.scrollIntoView({ block: 'center' })
  }, [problem])
  return (
    <>
      <FieldHint>{t('access.childName', { child: isolated(child.displayName) })}</FieldHint>
      <ProblemNotice ref={notice} tone="warning">
        {problem}
      </ProblemNotice>
      {narrowingEmpty && <Notice role="status">{t('access.branchesPickOne')}</Notice>}
    </>
  )
}
