import { PenLine, Plus } from 'lucide-react'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import type { ProfileItem } from '#account/child/records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { BodyText, Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { FailureNotice } from '../medication/MedicationScreen.tsx'
import { useProfileNames } from '../profile-names.ts'
import type { Outcome } from '../reads-and-writes.ts'
import { WrittenText } from '../WrittenText.tsx'
import { labelIsDerived } from './item-label.ts'
import type { SectionItems } from './section-items.ts'
import { useDictation } from './use-dictation.ts'
import type { WatchWrite } from './use-late-notice.ts'
import { useWrite } from './use-write.ts'
import { AddForm, ItemEditor } from './WordsForms.tsx'
import {
  closeDraft,
  closeUntouchedDrafts,
  openDraft,
  saveDraft,
  useWordsDrafts,
  type WordsDraft,
} from './words-drafts.ts'

interface OwnWordsProps {
  personId: string
  sectionKey: string
  items: readonly ProfileItem[]
  writes: SectionItems
  watch: WatchWrite
  onHistory: (item: ProfileItem) => void
  onChanged: () => void
}

export function OwnWords(props: OwnWordsProps) {
  const { personId, sectionKey, items, writes, watch, onHistory, onChanged } = props
  const { t } = useTranslation('journey')
  const { originLine } = useProfileNames()
  const id = useId()
  const dictation = useDictation()
  const addKey = `add/${personId}/${sectionKey}`
  const editKey = `edit/${personId}/${sectionKey}`
  const isAdding = useWordsDrafts(({ drafts }) => drafts.some(({ key }) => key === addKey))
  const edited = useWordsDrafts(({ drafts }) => drafts.find(({ key }) => key === editKey)?.item)
  useEffect(() => closeUntouchedDrafts, [])
  const [doomed, setDoomed] = useState<ProfileItem | null>(null)

  // The other parent may delete an item while it is being edited here: what is typed stays.
  const rows = edited && !items.some((item) => item.id === edited.id) ? [...items, edited] : items

  /** What closes takes the focus with it, unless that has moved on to something else. */
  function closeTo(button: string, close: () => void) {
    flushSync(close)
    if (document.activeElement === document.body) document.getElementById(id + button)?.focus()
  }

  function formProps(draft: WordsDraft, opener: string) {
    const onClose = () => closeTo(opener, () => closeDraft(draft.key))
    async function onSave() {
      if ((await watch(saveDraft(draft.key), { hasWords: true })) !== 'saved') return
      onClose()
      onChanged()
    }
    return { draft, onSave, onClose }
  }

  function rowOf(item: ProfileItem) {
    if (item.id === edited?.id) {
      return (
        <OpenDraft draftKey={editKey}>
          {(draft) => <ItemEditor {...formProps(draft, `edit${item.id}`)} />}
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
        <div className="mt-2 flex flex-wrap gap-1">
          <AppButton
            {...button}
            id={`${id}edit${item.id}`}
            disabled={edited !== undefined || item.id === doomed?.id}
            onClick={() => openDraft(editKey, writes.beginEditing(item), item)}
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
          item={doomed}
          remove={() => watch(writes.remove(doomed.id))}
          onCancel={() => closeTo(`remove${doomed.id}`, () => setDoomed(null))}
          onRemoved={() => {
            closeTo('add', () => setDoomed(null))
            onChanged()
          }}
        />
      )}
      {isAdding ? (
        <OpenDraft draftKey={addKey}>
          {(draft) => (
            <AddForm sectionKey={sectionKey} dictation={dictation} {...formProps(draft, 'add')} />
          )}
        </OpenDraft>
      ) : (
        <AppButton
          id={`${id}add`}
          size="lg"
          onClick={() => openDraft(addKey, writes.beginAdding())}
        >
          <Plus aria-hidden="true" size={20} />
          {t('profile.add')}
        </AppButton>
      )}
    </section>
  )
}

interface OpenDraftProps {
  draftKey: string
  children: (draft: WordsDraft) => ReactNode
}

/** Each letter draws the form anew, but not the hundreds of rows that may stand beside it. */
function OpenDraft({ draftKey, children }: OpenDraftProps) {
  const draft = useWordsDrafts(({ drafts }) => drafts.find(({ key }) => key === draftKey))
  return draft && children(draft)
}

interface RemoveQuestionProps {
  item: ProfileItem
  remove: () => Promise<Outcome>
  onCancel: () => void
  onRemoved: () => void
}

function RemoveQuestion({ item, remove, onCancel, onRemoved }: RemoveQuestionProps) {
  const { t } = useTranslation('journey')
  const id = useId()
  const { run, busy, failure } = useWrite()
  const cancel = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (!busy) cancel.current?.focus()
  }, [busy])

  return (
    <>
      {failure && (
        <FailureNotice tone={failure === 'failed' ? 'error' : 'warning'}>
          {t(failure === 'failed' ? 'profile.removeFailed' : 'profile.notKnownIfSaved')}
        </FailureNotice>
      )}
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
          {/* Its row may be a screen further up. */}
          <WrittenText className="line-clamp-2">{item.value}</WrittenText>
          <MutedText className="text-text-secondary">{t('profile.removeBody')}</MutedText>
        </div>
        <div className="mt-3 grid grid-cols-2 gap-2">
          <AppButton
            variant="danger"
            busy={busy}
            onClick={async () => (await run(remove)) && onRemoved()}
          >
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
