import { useEffect, useId, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { PeopleSearchField } from '#account/people/PeopleSearchField.tsx'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { MAX_GROUP_NAME_LENGTH } from '#realtime/people/conversation-admin.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { ImagePickerField } from './ImagePickerField.tsx'
import type { NewChatOutcome } from './new-chat-request.ts'
import { PickedPeople } from './PickedPeople.tsx'
import type { GroupDraftState } from './use-group-draft.ts'

interface GroupTabProps {
  draft: GroupDraftState
  isCreating: boolean
  /** How the last attempt ended. */
  outcome: NewChatOutcome | null
  onCreate: () => void
}

export function GroupTab({ draft, isCreating, outcome, onCreate }: GroupTabProps) {
  const { t } = useTranslation()
  const end = useRef<HTMLDivElement>(null)
  const hasNotice = !isCreating && outcome !== null
  useEffect(() => {
    // What went wrong has pushed the button out of view.
    if (hasNotice) end.current?.scrollIntoView({ block: 'end' })
  }, [hasNotice])
  const canCreate = draft.nameLength > 0 && !draft.isNameTooLong && draft.hasEnoughMembers
  const creating = t(
    draft.avatar || draft.cover ? 'newChat.creatingWithImages' : 'newChat.creating',
  )
  return (
    <div className="space-y-5">
      <GroupName draft={draft} disabled={isCreating} />
      <div className="grid grid-cols-[auto_1fr] gap-4">
        <ImagePickerField
          label={t('newChat.groupAvatar')}
          shape="square"
          file={draft.avatar}
          onSelect={(avatar) => draft.change({ avatar })}
          onClear={() => draft.change({ avatar: null })}
          disabled={isCreating}
        />
        <ImagePickerField
          label={t('newChat.coverImage')}
          shape="cover"
          file={draft.cover}
          onSelect={(cover) => draft.change({ cover })}
          onClear={() => draft.change({ cover: null })}
          disabled={isCreating}
        />
      </div>
      <PeopleSearchField
        search={draft.search}
        onPick={draft.addMember}
        disabled={isCreating}
        label={t('newChat.addMembers')}
        placeholder={t('newChat.searchByUsername')}
        hint={t('newChat.groupMembersHelper')}
        noOneFound={t('newChat.noOneFoundGroup')}
        resultsClass="max-h-48"
      />
      {draft.members.length > 0 && <Members draft={draft} disabled={isCreating} />}
      <ListGroup>
        <ChoiceRow
          type="checkbox"
          title={t('newChat.publicGroup')}
          caption={t('newChat.publicGroupNote')}
          checked={draft.isPublic}
          onChange={(isPublic) => draft.change({ isPublic })}
          disabled={isCreating}
        />
        <ChoiceRow
          type="checkbox"
          title={t('newChat.adminsOnly')}
          caption={t('newChat.adminsOnlyNote')}
          checked={draft.adminOnlyMessages}
          onChange={(adminOnlyMessages) => draft.change({ adminOnlyMessages })}
          disabled={isCreating}
        />
      </ListGroup>
      <div ref={end} className="space-y-3">
        {!draft.hasEnoughMembers && <FieldHint>{t('newChat.groupMinMembers')}</FieldHint>}
        {hasNotice && outcome === 'failed' && (
          <Notice tone="error" role="alert">
            {t('newChat.createGroupFailed')}
          </Notice>
        )}
        {hasNotice && outcome === 'unanswered' && (
          <Notice tone="warning" role="alert">
            {chatTexts()('shared.connection.actionTimedOut')}
          </Notice>
        )}
        <AppButton
          variant="primary"
          size="lg"
          block
          busy={isCreating}
          disabled={!canCreate}
          onClick={onCreate}
        >
          {isCreating ? creating : t('newChat.createGroup')}
        </AppButton>
      </div>
    </div>
  )
}

interface PartProps {
  draft: GroupDraftState
  disabled: boolean
}

function GroupName({ draft, disabled }: PartProps) {
  const { t, i18n } = useTranslation()
  const id = useId()
  return (
    <div>
      <FieldLabel htmlFor={id} className="mb-1.5 block">
        {t('newChat.groupName')}
      </FieldLabel>
      <TextInput
        id={id}
        aria-describedby={`${id}-count`}
        aria-invalid={draft.isNameTooLong}
        autoComplete="off"
        // Long names can be typed, to be shortened then.
        maxLength={200}
        placeholder={t('newChat.groupNamePlaceholder')}
        value={draft.name}
        onChange={(event) => draft.change({ name: event.target.value })}
        disabled={disabled}
        className="h-tap"
      />
      <FieldHint
        id={`${id}-count`}
        className={`mt-1 text-end ${draft.isNameTooLong ? 'text-error-text' : ''}`}
      >
        <bdi dir="ltr">
          {t('newChat.groupNameCounter', {
            used: localizeDigits(draft.nameLength, i18n.language),
            max: localizeDigits(MAX_GROUP_NAME_LENGTH, i18n.language),
          })}
        </bdi>
      </FieldHint>
    </div>
  )
}

function Members({ draft, disabled }: PartProps) {
  const { t, i18n } = useTranslation()
  const id = useId()
  return (
    <div>
      <FieldLabel id={id} className="mb-2 block">
        {t('newChat.members')} ({localizeDigits(draft.members.length, i18n.language)})
      </FieldLabel>
      <PickedPeople
        labelledBy={id}
        people={draft.members}
        removeLabel={(name) => t('newChat.removeMember', { name })}
        onRemove={draft.removeMember}
        disabled={disabled}
      />
    </div>
  )
}
