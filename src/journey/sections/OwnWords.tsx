import { PenLine, Plus } from 'lucide-react'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import type { OverviewSection, ProfileItem } from '#account/child/records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { BodyText, Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { useWrite } from '#ui/use-write.ts'
import { useProfileNames } from '../profile-names.ts'
import { labelIsDerived, saysSame, type Texts, textsOf } from './item-label.ts'
import {
  ChangedMeanwhileError,
  DeletedMeanwhileError,
  type ItemWords,
  type SectionItems,
} from './section-items.ts'
import { useDictation } from './use-dictation.ts'
import { AddForm, ItemEditor, type WordsFormProps } from './WordsForms.tsx'
import {
  changeDraft,
  closeDraft,
  closeSavedDraft,
  closeUntouchedDrafts,
  openDraft,
  typedIn,
  useWordsDrafts,
  type WordsDraft,
} from './words-drafts.ts'

interface OwnWordsProps {
  personId: string
  section: OverviewSection
  items: readonly ProfileItem[]
  writes: SectionItems
  onHistory: (item: ProfileItem) => void
  onChanged: () => void
}

export function OwnWords(props: OwnWordsProps) {
  const { personId, section, items, writes, onHistory, onChanged } = props
  const { t } = useTranslation('journey')
  const { originLine } = useProfileNames()
  const id = useId()
  const dictation = useDictation()
  const addKey = `add/${personId}/${section.key}`
  const editKey = `edit/${personId}/${section.key}`
  const isAdding = useWordsDrafts(({ drafts }) => drafts.some(({ key }) => key === addKey))
  const edited = useWordsDrafts(({ drafts }) => drafts.find(({ key }) => key === editKey)?.item)
  useEffect(() => closeUntouchedDrafts, [])
  const [doomed, setDoomed] = useState<ProfileItem | null>(null)

  // The other parent may delete an item while it is being edited here: what is typed stays.
  const rows = edited && !items.some((item) => item.id === edited.id) ? [...items, edited] : items

  /**
   * Closes a form or a question, and hands the focus to the button unless it has moved on. What is found late must
   * not scroll away what the family reads by now.
   */
  function closeTo(button: string, close: () => void, isLate = false) {
    flushSync(close)
    if (document.activeElement !== document.body) return
    document.getElementById(id + button)?.focus({ preventScroll: isLate })
  }

  const formProps = (opener: string) => ({
    section,
    writes,
    onClose: (key: string) => closeTo(opener, () => closeDraft(key)),
    onSaved(key: string, saved: Partial<Texts>, isLate: boolean) {
      closeTo(opener, () => closeSavedDraft(key, saved), isLate)
      onChanged()
    },
  })

  function rowOf(item: ProfileItem) {
    if (item.id === edited?.id) {
      const current = items.find(({ id }) => id === item.id)
      return (
        <OpenDraft
          draftKey={editKey}
          subject={`item ${item.id}`}
          current={current}
          {...formProps(current ? `edit${item.id}` : 'add')}
        >
          {(form) => <ItemEditor {...form} />}
        </OpenDraft>
      )
    }
    const button = { size: 'sm', 'aria-describedby': `${id}value${item.id}` } as const
    return (
      <>
        <WrittenText id={button['aria-describedby']}>{item.value}</WrittenText>
        {!labelIsDerived(item) && (
          <WrittenText className="text-small font-semibold text-text-secondary">
            {item.label}
          </WrittenText>
        )}
        <MutedText>
          {originLine(item.source, item.provenance.authorDisplay, item.effectiveFrom)}
        </MutedText>
        {items.find((one) => saysSame(one, item)) !== item && (
          <MutedText className="text-warning-text">{t('profile.twice')}</MutedText>
        )}
        <div className="mt-2 flex flex-wrap gap-1">
          <AppButton
            {...button}
            id={`${id}edit${item.id}`}
            disabled={edited !== undefined || item.id === doomed?.id}
            onClick={() => openDraft(editKey, item)}
          >
            {t('profile.edit')}
          </AppButton>
          <AppButton
            {...button}
            variant="text"
            onClick={() => {
              dictation.abort()
              onHistory(item)
            }}
          >
            {t('profile.history')}
          </AppButton>
          <AppButton
            {...button}
            id={`${id}remove${item.id}`}
            variant="text"
            className="ms-auto text-error-text"
            disabled={doomed !== null}
            onClick={() => setDoomed(item)}
          >
            {t('profile.remove')}
          </AppButton>
        </div>
      </>
    )
  }

  return (
    <section aria-labelledby={id} className="mt-2 flex flex-col gap-3">
      <Eyebrow as="h2" id={id} className="mx-2 -mb-1">
        {t('profile.ownWords')}
      </Eyebrow>
      {rows.length === 0 ? (
        <div className="flex flex-col items-center gap-2 rounded-card border border-dashed border-input-border px-4 py-6 text-center text-text-muted">
          <PenLine aria-hidden="true" size={22} />
          <MutedText>{t('profile.emptySection')}</MutedText>
        </div>
      ) : (
        <ListGroup role="list">
          {rows.map((item) => (
            // biome-ignore lint/a11y/useSemanticElements: the group of rows is no list element.
            <div key={item.id} role="listitem" className="px-4 py-3">
              {rowOf(item)}
            </div>
          ))}
        </ListGroup>
      )}
      {doomed && (
        <RemoveQuestion
          item={items.find(({ id }) => id === doomed.id) ?? doomed}
          section={section}
          remove={writes.remove}
          onCancel={() => closeTo(`remove${doomed.id}`, () => setDoomed(null))}
          onRemoved={(isLate) => {
            closeTo('add', () => setDoomed(null), isLate)
            onChanged()
          }}
        />
      )}
      {isAdding ? (
        <OpenDraft draftKey={addKey} subject={addKey} {...formProps('add')}>
          {(form) => <AddForm sectionKey={section.key} dictation={dictation} {...form} />}
        </OpenDraft>
      ) : (
        <AppButton id={`${id}add`} size="lg" onClick={() => openDraft(addKey)}>
          <Plus aria-hidden="true" size={20} />
          {t('profile.add')}
        </AppButton>
      )}
    </section>
  )
}

interface OpenDraftProps {
  draftKey: string
  subject: string
  /** What is being reworded, as it stands now. The other parent may have deleted it. */
  current?: ProfileItem | undefined
  section: OverviewSection
  writes: SectionItems
  onClose: (key: string) => void
  onSaved: (key: string, saved: Partial<Texts>, isLate: boolean) => void
  children: (form: WordsFormProps) => ReactNode
}

/** Each letter draws the form anew, but not the hundreds of rows that may stand beside it. */
function OpenDraft({ draftKey, children, ...props }: OpenDraftProps) {
  const draft = useWordsDrafts(({ drafts }) => drafts.find(({ key }) => key === draftKey))
  return draft && <DraftForm draft={draft} {...props} draw={children} />
}

interface DraftFormProps extends Omit<OpenDraftProps, 'draftKey' | 'children'> {
  draft: WordsDraft
  draw: OpenDraftProps['children']
}

function DraftForm(props: DraftFormProps) {
  const { draft, subject, current, section, writes, onClose, onSaved, draw } = props
  const { t } = useTranslation(['journey', 'common'])
  const { sectionTitle } = useProfileNames()
  const { key, item } = draft
  const saving = useWrite<unknown, ItemWords>(subject, {
    about: sectionTitle(section),
    failed(failure) {
      if (failure instanceof ChangedMeanwhileError) return t('common:write.replaced')
      if (failure instanceof DeletedMeanwhileError) return t('profile.editDeleted')
      return t(item ? 'profile.editFailed' : 'profile.addFailed')
    },
    holds: () => typedIn(key),
    // A string is the item's id, of a deletion that is found late.
    onSaved: ({ carries, isLate }) => typeof carries !== 'string' && onSaved(key, carries, isLate),
  })
  const { carries, problem } = saving
  // What did not stay as it was saved comes back into a form that was opened since.
  const typed = { ...(typeof carries !== 'string' && carries), ...draft.typed }
  const texts = { ...textsOf(current ?? item), ...typed }
  const mayBeNews = problem !== null || current?.value !== item?.value
  return draw({
    texts,
    onChange: (part) => changeDraft(key, part),
    standing: current && mayBeNews && current.value !== texts.value ? current.value : null,
    busy: saving.isStill,
    problem,
    onSave() {
      if (!texts.value.trim()) return
      const sent = current ? typed : texts
      changeDraft(key, sent)
      if (current) void saving.write(writes.edit(current, sent))
      else void saving.write(writes.add(sent))
    },
    onClose() {
      saving.discard()
      onClose(key)
    },
  })
}

interface RemoveQuestionProps {
  item: ProfileItem
  section: OverviewSection
  remove: SectionItems['remove']
  onCancel: () => void
  onRemoved: (isLate: boolean) => void
}

function RemoveQuestion(props: RemoveQuestionProps) {
  const { item, section, remove, onCancel, onRemoved } = props
  const { t } = useTranslation('journey')
  const id = useId()
  const { sectionTitle } = useProfileNames()
  const removing = useWrite<unknown, ItemWords>(`item ${item.id}`, {
    about: sectionTitle(section),
    failed: (failure) =>
      t(
        failure instanceof ChangedMeanwhileError ? 'profile.removeChanged' : 'profile.removeFailed',
      ),
    // Anything but the item's id is an edit that is found late.
    onSaved: ({ carries, isLate }) => carries === item.id && onRemoved(isLate),
    hasNoWords: true,
  })
  const busy = removing.isStill
  const cancel = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (!busy) cancel.current?.focus()
  }, [busy])

  return (
    <>
      <ProblemNotice tone="warning">{removing.problem}</ProblemNotice>
      <Card
        tone="warning"
        role="alertdialog"
        aria-labelledby={`${id}title`}
        aria-describedby={`${id}body`}
        onKeyDown={({ key }) => key === 'Escape' && !busy && onCancel()}
      >
        <BodyText id={`${id}title`} className="font-semibold text-warning-text">
          {t('profile.removeTitle')}
        </BodyText>
        <div id={`${id}body`} className="mt-1 grid grid-cols-1 gap-1">
          {/* The item's row may be a screen further up. */}
          <WrittenText className="line-clamp-2">{item.value}</WrittenText>
          <MutedText className="text-text-secondary">{t('profile.removeBody')}</MutedText>
        </div>
        <div className="mt-3 grid grid-cols-2 gap-2">
          <AppButton variant="danger" busy={busy} onClick={() => void removing.write(remove(item))}>
            {t('profile.removeConfirm')}
          </AppButton>
          <AppButton ref={cancel} disabled={busy} onClick={onCancel}>
            {t('profile.cancel')}
          </AppButton>
        </div>
      </Card>
    </>
  )
}
