import { useId } from 'react'
import { isSameContent } from '#core/page/same-content.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { toIsoDay } from '#ui/time/calendar.ts'
import { DatePicker } from '#ui/time/DatePicker.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import type { NodeTool } from '../../api/records.ts'
import { practitionerCarePlanItems } from '../../care-plan/practitioner-plan.ts'
import { useGrowthText } from '../../growth/growth-text.ts'
import { readPathAgain } from '../../growth/keys.ts'
import { useAccessToldWrite } from '../../growth/persona.ts'
import { OptionText, OptionTick, optionCardClass } from '../StepParts.tsx'
import { type Draft, type DraftPlace, draftSubject, drafts } from './drafts.ts'
import {
  type AssignForm,
  givingTasks,
  maxAssignInstructions,
  NotGivenError,
  splitSessionProtocol,
} from './give-tasks.ts'
import { PanelFrame } from './PanelFrame.tsx'
import { useGivenTasks } from './StepGivenTasks.tsx'

interface AssignTasksPanelProps {
  place: DraftPlace
  childRef: string
  tools: readonly NodeTool[]
  /** Why no task can be given here any more. */
  refusal: string | null
  onDone(): void
  onCancel(): void
}

export function AssignTasksPanel(props: AssignTasksPanelProps) {
  const { place, childRef, refusal } = props
  const { nodeKey } = place
  const { t, digits } = useGrowthText()
  const toldWrite = useAccessToldWrite()
  const id = useId()
  const { assignable, protocol } = splitSessionProtocol(props.tools, nodeKey)
  const subject = draftSubject('assign', place)
  const formIn = ({ toolIds, deadline = '', text }: Draft): AssignForm => {
    const isChosen = (id: string) => toolIds?.includes(id) ?? assignable.length === 1
    return { toolIds: assignable.map(({ id }) => id).filter(isChosen), deadline, text }
  }
  const form = formIn(drafts.useForm(subject))
  const formNow = () => formIn(drafts.formOf(subject))
  const { toolIds, deadline, text } = form
  const change = (part: Partial<AssignForm>) => drafts.change(subject, part)
  const tasks = useGivenTasks(childRef)

  function failed(failure: unknown): string {
    const {
      isReadOnly = false,
      given = 0,
      titles = [],
    } = failure instanceof NotGivenError ? failure : {}
    if (isReadOnly) return t('practitioner.assign.readOnly')
    if (given === 0) return t('practitioner.assign.failed')
    const values = { given: digits(given), titles: isolated(titles.join('، ')) }
    return t('practitioner.assign.partial', values)
  }

  const giving = useWrite<number, AssignForm>(subject, {
    failed,
    holds: formNow,
    onSaved({ result, carries, isWanted }) {
      toast.success(
        t(`practitioner.assign.${result > 1 ? 'doneMany' : 'done'}`, { n: digits(result) }),
      )
      // After tasks that were given up and arrive all the same, others may be chosen here.
      if (!isSameContent(formNow(), carries)) return
      drafts.discard(subject)
      if (isWanted) props.onDone()
    },
  })

  function send(): void {
    const plan = practitionerCarePlanItems
    const one = givingTasks(plan, childRef, nodeKey, assignable, form, (given) =>
      change({ toolIds: formNow().toolIds.filter((id) => !given.includes(id)) }),
    )
    void giving.write({ ...toldWrite(one), refresh: async () => void readPathAgain() })
  }

  return (
    <PanelFrame
      title={t('practitioner.assign.title')}
      intro={t('practitioner.assign.intro')}
      problem={refusal ?? giving.problem}
      sendLabel={t(`practitioner.assign.${toolIds.length > 1 ? 'sendMany' : 'send'}`, {
        n: digits(toolIds.length),
      })}
      canSend={toolIds.length > 0 && !refusal}
      isSending={giving.isBusy}
      onSend={send}
      onCancel={() => {
        drafts.discard(subject)
        giving.discard()
        props.onCancel()
      }}
    >
      <fieldset
        aria-label={t('practitioner.assign.title')}
        disabled={giving.isStill}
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
      <fieldset disabled={giving.isStill} className="grid min-w-0 gap-1.5">
        <div className="qu-beside">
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
      <WritingField
        label={t('practitioner.assign.instructions')}
        hint={t('practitioner.assign.instructionsHint')}
        rows={3}
        maxLength={maxAssignInstructions}
        placeholder={t('practitioner.assign.instructionsPlaceholder')}
        readOnly={giving.isStill}
        value={text}
        onChange={(typed) => change({ text: typed.slice(0, maxAssignInstructions) })}
      />
    </PanelFrame>
  )
}

interface ToolOptionProps {
  tool: NodeTool
  isChosen: boolean
  /** The tool was given before, and is not done yet. */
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
        <WrittenText>{tool.body}</WrittenText>
        <MutedText>{t('practitioner.assign.protocolHint')}</MutedText>
      </div>
    </details>
  )
}
