import { Mic, Plus, Square } from 'lucide-react'
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { lookUp } from '#lib/look-up.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { directionOf } from '../medication/MedicationFields.tsx'
import { maxItemLabelLength, type Texts } from './item-label.ts'
import type { Dictation } from './use-dictation.ts'

export interface WordsFormProps {
  texts: Texts
  onChange: (part: Partial<Texts>) => void
  /** What stands there now, if the family may not have seen it yet. */
  standing: string | null
  busy: boolean
  problem: string | null
  onSave: () => void
  onClose: () => void
}

const formOf = ({ texts, onChange, onSave, ...props }: WordsFormProps) => ({
  ...texts,
  ...props,
  setTitle: (title: string) => onChange({ title }),
  setValue: (value: string) => onChange({ value }),
  isBlank: texts.value.trim() === '',
  submit(event: FormEvent) {
    event.preventDefault()
    onSave()
  },
})

type WordsForm = ReturnType<typeof formOf>

function ValueField({ form, placeholder }: { form: WordsForm; placeholder?: string }) {
  const { t } = useTranslation('journey')
  const field = useRef<HTMLTextAreaElement>(null)
  useEffect(() => {
    field.current?.focus({ preventScroll: true })
    field.current?.form?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }, [])
  return (
    <WritingField
      ref={field}
      label={t('profile.valueField')}
      rows={3}
      placeholder={placeholder}
      // What was typed during the save would go with the form.
      readOnly={form.busy}
      value={form.value}
      onChange={form.setValue}
    />
  )
}

function TitleField({ form, autoFocus }: { form: WordsForm; autoFocus?: boolean }) {
  const { t } = useTranslation('journey')
  return (
    <TextField
      label={t('profile.labelField')}
      autoFocus={autoFocus}
      autoComplete="off"
      maxLength={maxItemLabelLength}
      dir={directionOf(form.title)}
      readOnly={form.busy}
      value={form.title}
      onChange={form.setTitle}
    />
  )
}

interface FormEndProps {
  form: WordsForm
  saveLabel: string
  onCancel: () => void
}

function FormEnd({ form, saveLabel, onCancel }: FormEndProps) {
  const { t } = useTranslation('journey')
  return (
    <>
      {form.standing !== null && (
        <div>
          <Badge tone="sage">{t('profile.historyCurrent')}</Badge>
          <WrittenText>{form.standing}</WrittenText>
        </div>
      )}
      {/* Comes into view together with the button below it. */}
      <ProblemNotice tone="warning" className="scroll-mb-20">
        {form.problem}
      </ProblemNotice>
      <div className="flex gap-2">
        <AppButton
          type="submit"
          variant="brand"
          busy={form.busy}
          disabled={form.isBlank}
          className="flex-1"
        >
          {saveLabel}
        </AppButton>
        <AppButton variant="text" disabled={form.busy} onClick={onCancel}>
          {t('profile.cancel')}
        </AppButton>
      </div>
    </>
  )
}

interface AddFormProps extends WordsFormProps {
  sectionKey: string
  dictation: Dictation
}

export function AddForm({ sectionKey, dictation, ...props }: AddFormProps) {
  const { t } = useTranslation('journey')
  const form = formOf(props)
  const [titleField, setTitleField] = useState<'none' | 'kept' | 'asked'>(
    form.title ? 'kept' : 'none',
  )
  const placeholders: Record<string, string> = t('profile.valuePlaceholder', {
    returnObjects: true,
  })
  const isListening = dictation.state === 'listening'
  const Icon = isListening ? Square : Mic
  useEffect(() => dictation.abort, [dictation.abort])

  return (
    <Card>
      <form
        data-testid="profile-add-form"
        onSubmit={(event) => {
          // What is saved is what the field shows now.
          dictation.abort()
          form.submit(event)
        }}
        className="flex scroll-my-6 flex-col gap-3"
      >
        <ValueField form={form} placeholder={lookUp(placeholders, sectionKey)} />
        {titleField !== 'none' ? (
          <TitleField form={form} autoFocus={titleField === 'asked'} />
        ) : (
          <AppButton
            variant="text"
            size="sm"
            className="-ms-2 self-start px-2"
            onClick={() => setTitleField('asked')}
          >
            <Plus aria-hidden="true" size={18} />
            {t('profile.addTitle')}
          </AppButton>
        )}
        {dictation.isSupported && (
          <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
            <AppButton
              disabled={form.busy}
              onClick={() => (isListening ? dictation.stop() : dictation.start(form.setValue))}
            >
              <Icon aria-hidden="true" size={20} fill={isListening ? 'currentColor' : 'none'} />
              {t(isListening ? 'profile.stopListening' : 'profile.speakInstead')}
            </AppButton>
            <MutedText role="status">{isListening && t('profile.listening')}</MutedText>
            {dictation.state === 'failed' && (
              <MutedText role="alert" className="w-full text-warning-text">
                {t('profile.speechFailed')}
              </MutedText>
            )}
          </div>
        )}
        <FormEnd
          form={form}
          saveLabel={t(form.busy ? 'profile.saving' : 'profile.saveItem')}
          onCancel={props.onClose}
        />
      </form>
    </Card>
  )
}

export function ItemEditor(props: WordsFormProps) {
  const { t } = useTranslation('journey')
  const form = formOf(props)
  return (
    <form
      aria-label={t('profile.editTitle')}
      onSubmit={form.submit}
      className="flex scroll-my-6 flex-col gap-3"
    >
      <ValueField form={form} />
      <TitleField form={form} />
      <FormEnd form={form} saveLabel={t('profile.editSave')} onCancel={props.onClose} />
    </form>
  )
}
