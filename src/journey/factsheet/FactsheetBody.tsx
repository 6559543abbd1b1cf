import { Plus } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import type {
  Factsheet,
  FactsheetItem,
  FactsheetMedication,
  FactsheetSection,
} from '#account/child/records.ts'
import { Avatar, AvatarFallback } from '#ui/avatar/Avatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { BodyText, Eyebrow, MutedText, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth, localizeDigits } from '#ui/time/format.ts'
import {
  DoseAmount,
  MedicationNameLine,
  MedicationStateBadge,
  ScheduleTimes,
} from '../medication/MedicationParts.tsx'
import { displayNameOf } from '../person.ts'
import { useProfileNames } from '../profile-names.ts'
import { titleOf } from '../sections/item-label.ts'
import {
  emptyImportantSections,
  type FactsheetMode,
  isEmptySection,
  isEmptySheet,
} from './factsheet-rules.ts'

const anchorOf = (sectionKey: string) => `factsheet-section-${sectionKey}`

interface FactsheetBodyProps {
  sheet: Factsheet
  mode: FactsheetMode
  onAddInProfile: (sectionKey: string) => void
}

export function FactsheetBody({ sheet, mode, onAddInProfile }: FactsheetBodyProps) {
  const { t, i18n } = useTranslation('journey')
  const { sectionTitle } = useProfileNames()
  const name = displayNameOf(sheet.person)
  const sections = sheet.sections.filter(
    (section) => section.key !== 'medication' && (mode === 'current' || !isEmptySection(section)),
  )

  return (
    <>
      <Card className="flex items-center gap-3">
        <Avatar size={54} aria-hidden="true">
          <AvatarFallback>{[...name][0]}</AvatarFallback>
        </Avatar>
        <div className="min-w-0">
          <SectionTitle className="[overflow-wrap:anywhere]">
            <bdi>{name}</bdi>
          </SectionTitle>
          <MutedText>
            {t('factsheet.asOf', { date: formatDayMonth(sheet.generatedAt, i18n.language) })}
          </MutedText>
        </div>
      </Card>
      {isEmptySheet(sheet) && (
        <Card>
          <SecondaryText>{t('factsheet.emptyNote')}</SecondaryText>
        </Card>
      )}
      {mode === 'current' && <StillEmpty sections={sections} />}

      <Block sectionKey="medication" title={t('medication.title')}>
        <Medications sheet={sheet} />
      </Block>
      {sections.map((section) => (
        <Block key={section.key} sectionKey={section.key} title={sectionTitle(section)}>
          <ListGroup>
            {isEmptySection(section) ? (
              <ListRow
                icon={<Plus />}
                tileTone="cream"
                title={t('factsheet.addInProfile')}
                caption={t('factsheet.notAdded')}
                onClick={() => onAddInProfile(section.key)}
              />
            ) : (
              <Facts section={section} />
            )}
          </ListGroup>
        </Block>
      ))}

      {mode === 'preview' && (
        <Card className="mt-2">
          <MutedText>{t('factsheet.noSharingYet')}</MutedText>
        </Card>
      )}
    </>
  )
}

function Block(props: { sectionKey: string; title: string; children: ReactNode }) {
  const id = anchorOf(props.sectionKey)
  return (
    <section
      id={id}
      aria-labelledby={`${id}-title`}
      tabIndex={-1}
      className="mt-2 scroll-mt-4 outline-none"
    >
      <Eyebrow as="h3" id={`${id}-title`} className="mx-2 mb-2">
        {props.title}
      </Eyebrow>
      {props.children}
    </section>
  )
}

/** Jumps without a new fragment in the address, which the router would make a step of the history. */
function jumpTo(event: MouseEvent, sectionKey: string) {
  event.preventDefault()
  const block = document.getElementById(anchorOf(sectionKey))
  block?.focus({ preventScroll: true })
  block?.scrollIntoView()
}

function StillEmpty({ sections }: { sections: FactsheetSection[] }) {
  const { t, i18n } = useTranslation('journey')
  const { sectionTitle } = useProfileNames()
  const keys = emptyImportantSections(sections)
  const count = keys.length
  if (count === 0) return null
  return (
    <Notice tone="sage" icon={null}>
      <Eyebrow className="text-sage-text">{t('factsheet.partialTag')}</Eyebrow>
      <p className="text-body font-bold">
        {t('factsheet.partialTitle', { count, n: localizeDigits(count, i18n.language) })}
      </p>
      <p>{t('factsheet.partialBody')}</p>
      <div className="mb-1 mt-3 flex flex-wrap gap-x-2 gap-y-3">
        {keys.map((key) => (
          <a
            key={key}
            href={`#${anchorOf(key)}`}
            onClick={(event) => jumpTo(event, key)}
            className="qu-hit flex rounded-pill"
          >
            <Chip className="border-input-border text-teal">
              {sectionTitle({ key, name: key })}
            </Chip>
          </a>
        ))}
      </div>
    </Notice>
  )
}

function Medications({ sheet }: { sheet: Factsheet }) {
  const { t, i18n } = useTranslation('journey')
  const { current, medicationStatus, medicationStatusAt } = sheet
  if (current.medications.length > 0) {
    return (
      <Card padded={false}>
        <ul className="divide-y divide-hairline">
          {current.medications.map((medication, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the sheet names no ids, and two may read alike.
            <MedicationRow key={index} medication={medication} />
          ))}
        </ul>
      </Card>
    )
  }
  if (medicationStatus !== 'none_declared') {
    return <MutedText className="mx-2">{t('medication.none.notRecorded')}</MutedText>
  }
  return (
    <Card tone="sage">
      <BodyText className="font-semibold text-sage-text">{t('medication.none.title')}</BodyText>
      {medicationStatusAt && (
        <MutedText>
          {t('medication.none.since', { date: formatDayMonth(medicationStatusAt, i18n.language) })}
        </MutedText>
      )}
    </Card>
  )
}

function MedicationRow({ medication }: { medication: FactsheetMedication }) {
  const { strength, schedule, state } = medication
  const isNotTaken = state === 'paused' || state === 'stopped'
  return (
    <li className="flex items-start gap-3 px-4 py-3">
      <div className="min-w-0 flex-1">
        <MedicationNameLine medication={medication} />
        {schedule && (
          <div
            className={`mt-1 flex flex-wrap items-center gap-x-2 gap-y-1 text-small text-text-secondary ${isNotTaken ? '[&_bdi]:font-normal [&_bdi]:line-through' : ''}`}
          >
            <DoseAmount strength={strength} amount={schedule.amountPerDose} />
            <ScheduleTimes {...schedule} />
          </div>
        )}
      </div>
      {/* A carer must not give what is not being taken, whatever the service calls that. */}
      {isNotTaken ? (
        <MedicationStateBadge state={state} />
      ) : (
        state && state !== 'active' && <Badge>{state}</Badge>
      )}
    </li>
  )
}

function Facts({ section: { key, items } }: { section: FactsheetSection }) {
  const { choiceLabel, questionOf } = useProfileNames()
  // A choice and one that was merged into it read the same.
  const answers = new Map<string, Set<string>>()
  for (const { choiceKey, label } of items) {
    if (!choiceKey) continue
    const question = questionOf(key, choiceKey) ?? ''
    const labels = answers.get(question) ?? new Set()
    answers.set(question, labels.add(choiceLabel(key, choiceKey, label)))
  }
  return (
    <>
      {[...answers].map(([question, labels]) => (
        <div key={question} className="px-4 py-3">
          {question && <MutedText className="mb-1.5">{question}</MutedText>}
          <ul className="flex flex-wrap gap-2">
            {[...labels].map((label) => (
              <li key={label} className="flex">
                <Chip tone="sage" className="whitespace-normal rounded-card py-1 leading-tight">
                  {label}
                </Chip>
              </li>
            ))}
          </ul>
        </div>
      ))}
      {items.map(
        // biome-ignore lint/suspicious/noArrayIndexKey: the sheet names no ids, and two may read alike.
        (item, index) => !item.choiceKey && <FactsheetItemRow key={index} item={item} />,
      )}
    </>
  )
}

function FactsheetItemRow({ item }: { item: FactsheetItem }) {
  const { originLine } = useProfileNames()
  const title = titleOf(item)
  return (
    <div className="break-inside-avoid px-4 py-3">
      {title && (
        <WrittenText className="text-small font-semibold text-text-secondary">{title}</WrittenText>
      )}
      <WrittenText>{item.value}</WrittenText>
      <MutedText>{originLine(item.source, item.author, item.since)}</MutedText>
    </div>
  )
}
