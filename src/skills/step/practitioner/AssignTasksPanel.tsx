import { useId } from 'react'
import { practitionerCarePlanItems } from '#care/practitioner-care-plan.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { toIsoDay } from '#ui/time/calendar.ts'
import { DatePicker } from '#ui/time/DatePicker.tsx'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import type { NodeTool } from '../../api/records.ts'
import { useGrowthText } from '../../growth/growth-text.ts'
import { practitionerPersonaOf } from '../../growth/permissions.ts'
import { useGrowthPersona } from '../../growth/persona.ts'
import { OptionText, OptionTick, optionCardClass } from '../StepParts.tsx'
import { type Draft, type DraftPlace, useDraft } from './drafts.ts'
import {
  type AssignProblem,
  assignOnce,
  assignProblemOf,
  endOfDayIso,
  giveTasks,
  maxAssignInstructions,
  splitSessionProtocol,
} from './give-tasks.ts'
import { PanelFrame } from './PanelFrame.tsx'
import { useGivenTasks } from './StepGivenTasks.tsx'

interface AssignDraft extends Draft {
  toolIds: string[]
  deadline: string
  problem: AssignProblem | null
  /** The child's tasks when these were first sent, as far as they had been read; null until then. */
  sent: { known: string[] | null } | null
}

const EMPTY = { text: '', isSending: false, deadline: '', problem: null, sent: null }

interface AssignTasksPanelProps {
  place: DraftPlace
  childRef: string
  tools: readonly NodeTool[]
  version: number
  /** Why no task can be given here any more. */
  refusal: string | null
  onDone(): void
  /** At least one task was given. */
  onGiven(): void
  onCancel(): void
}

export function AssignTasksPanel(props: AssignTasksPanelProps) {
  const { place, childRef, refusal } = props
  const { nodeKey } = place
  const { t, digits } = useGrowthText()
  const persona = practitionerPersonaOf(useGrowthPersona())
  const id = useId()
  const isShown = useIsShown()
  const { assignable, protocol } = splitSessionProtocol(props.tools, nodeKey)
  const { draft, change, discard } = useDraft<AssignDraft>('assign', place, {
    ...EMPTY,
    toolIds: assignable.length === 1 ? assignable.map((tool) => tool.id) : [],
  })
  const { toolIds, deadline, text, isSending } = draft
  const selected = assignable.filter((tool) => toolIds.includes(tool.id))
  const tasks = useGivenTasks(childRef, props.version)

  function textOf(problem: AssignProblem): string {
    if (problem.kind === 'unsure') return t('growth.step.unsure')
    if (problem.kind !== 'partial') return t(`practitioner.assign.${problem.kind}`)
    const titles = isolated(problem.titles.join('، '))
    return t('practitioner.assign.partial', { given: digits(problem.given), titles })
  }

  async function send(): Promise<void> {
    const isSamePerson = samePersonCheck()
    const sent = draft.sent ?? { known: tasks?.map((task) => task.id) ?? null }
    change({ isSending: true, problem: null, sent })
    const attempt = { isInDoubt: draft.sent !== null, isSamePerson }
    const assign = assignOnce(practitionerCarePlanItems, attempt, sent.known)
    const result = await giveTasks(assign, childRef, nodeKey, selected, endOfDayIso(deadline), text)
    if (!isSamePerson()) return
    const given = result.given.length
    if (given > 0) props.onGiven()
    const problem = assignProblemOf(result)
    if (problem) {
      change({ isSending: false, problem, toolIds: result.failed.map(({ tool }) => tool.id) })
      if (!isShown.current) toast.error(textOf(problem))
      // Whatever became of each: also the look for one that got no answer may have been refused.
      persona?.onAccessLost()
      return
    }
    discard()
    toast.success(t(`practitioner.assign.${given > 1 ? 'doneMany' : 'done'}`, { n: digits(given) }))
    props.onDone()
  }

  return (
    <PanelFrame
      title={t('practitioner.assign.title')}
      intro={t('practitioner.assign.intro')}
      problem={refusal ?? (draft.problem && textOf(draft.problem))}
      sendLabel={t(`practitioner.assign.${selected.length > 1 ? 'sendMany' : 'send'}`, {
        n: digits(selected.length),
      })}
      canSend={selected.length > 0 && !refusal}
      isSending={isSending}
      onSend={() => void send()}
      onCancel={() => {
        discard()
        props.onCancel()
      }}
    >
      <fieldset
        aria-label={t('practitioner.assign.title')}
        disabled={isSending}
        className="grid gap-2"
      >
        {assignable.map((tool) => (
          <ToolOption
            key={tool.id}
            tool={tool}
            isChosen={toolIds.includes(tool.id)}
            isOpen={tasks?.some(({ toolId, status }) => toolId === tool.id && status === 'open')}
            onChange={(isChosen) =>
              change({
                toolIds: isChosen
                  ? [...toolIds, tool.id]
                  : toolIds.filter((one) => one !== tool.id),
              })
            }
          />
        ))}
      </fieldset>
      {protocol && <SessionProtocol tool={protocol} />}
      <fieldset disabled={isSending} className="grid min-w-0 gap-1.5">
        <div className="flex items-center justify-between">
          <FieldLabel id={`${id}-deadline-label`} htmlFor={`${id}-deadline`}>
            {t('practitioner.assign.deadline')}
          </FieldLabel>
          {deadline && (
            <AppButton
              variant="text"
              size="sm"
              className="-my-2 -me-2"
              onClick={() => {
                change({ deadline: '' })
                document.getElementById(`${id}-deadline`)?.focus()
              }}
            >
              {t('practitioner.assign.deadlineClear')}
            </AppButton>
          )}
        </div>
        <DatePicker
          id={`${id}-deadline`}
          aria-labelledby={`${id}-deadline-label ${id}-deadline`}
          aria-describedby={`${id}-deadline-hint`}
          value={deadline}
          minDate={toIsoDay(new Date())}
          placeholder={t('practitioner.assign.deadlineNone')}
          onChange={(day) => change({ deadline: day })}
        />
        <FieldHint id={`${id}-deadline-hint`}>{t('practitioner.assign.deadlineHint')}</FieldHint>
      </fieldset>
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={`${id}-text`}>{t('practitioner.assign.instructions')}</FieldLabel>
        <Textarea
          id={`${id}-text`}
          aria-describedby={`${id}-text-hint`}
          rows={3}
          dir={text ? 'auto' : undefined}
          maxLength={maxAssignInstructions}
          placeholder={t('practitioner.assign.instructionsPlaceholder')}
          readOnly={isSending}
          value={text}
          onChange={({ target }) => change({ text: target.value.slice(0, maxAssignInstructions) })}
        />
        <FieldHint id={`${id}-text-hint`}>{t('practitioner.assign.instructionsHint')}</FieldHint>
      </div>
    </PanelFrame>
  )
}

interface ToolOptionProps {
  tool: NodeTool
  isChosen: boolean
  /** It was given before, and is not done yet. */
  isOpen: boolean | undefined
  onChange(isChosen: boolean): void
}

function ToolOption({ tool, isChosen, isOpen, onChange }: ToolOptionProps) {
  const { t } = useGrowthText()
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole card is pressed, as among the practices.
    <button
      type="button"
      role="checkbox"
      aria-checked={isChosen}
      onClick={() => onChange(!isChosen)}
      className={`${optionCardClass(isChosen)} disabled:opacity-45`}
    >
      <OptionText title={tool.title}>
        <span className="text-caption text-text-muted">
          {t(`practitioner.assign.type.${tool.type}`)}
        </span>
        {tool.body && (
          <span className="line-clamp-3 text-small text-text-secondary">
            <bdi>{tool.body}</bdi>
          </span>
        )}
        {isOpen && (
          <span className="text-caption font-semibold text-warning-text">
            {t('practitioner.assign.alreadyOpen')}
          </span>
        )}
      </OptionText>
      <OptionTick square isChosen={isChosen} />
    </button>
  )
}

function SessionProtocol({ tool }: { tool: NodeTool }) {
  const { t } = useGrowthText()
  return (
    <details className="rounded-field bg-cream-warm text-small">
      <summary className="min-h-tap cursor-pointer rounded-field px-3.5 py-3 font-semibold text-heading">
        {t('practitioner.assign.protocol')}
      </summary>
      <div className="grid gap-1 px-3.5 pb-3">
        <p className="font-semibold">
          <bdi>{tool.title}</bdi>
        </p>
        <p className="whitespace-pre-line">
          <bdi>{tool.body}</bdi>
        </p>
        <MutedText>{t('practitioner.assign.protocolHint')}</MutedText>
      </div>
    </details>
  )
}
