import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import {
  FAMILY_RELATIONS,
  type FamilyMember,
  type FamilyRelation,
} from '#account/family/family-records.ts'
import { useAddFamilyMember } from '#account/family/use-family-changes.ts'
import { PeopleSearchField } from '#account/people/PeopleSearchField.tsx'
import { usePeopleSearch } from '#account/people/use-people-search.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { type PersonMatch, personDisplayName } from '#realtime/people/people-directory.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { LabelField, Username } from './MemberParts.tsx'

interface AddFamilyMemberSheetProps {
  /** Who is invited or has accepted: the search leaves them out. */
  members: FamilyMember[]
  onClose: () => void
}

/** Finds a person, then asks what they are called. It is open for as long as it is drawn. */
export function AddFamilyMemberSheet({ members, onClose }: AddFamilyMemberSheetProps) {
  const { t } = useTranslation('family')
  const ownId = useAuthStore((state) => state.userId) ?? ''
  const search = usePeopleSearch(
    useMemo(() => new Set([ownId, ...members.map(({ uid }) => uid)]), [ownId, members]),
  )
  const [person, setPerson] = useState<PersonMatch | null>(null)
  const [label, setLabel] = useState('')
  const [relation, setRelation] = useState<FamilyRelation | null>(null)
  const name = person ? personDisplayName(person) : ''
  const adding = useAddFamilyMember({ uid: person?.uid ?? '', label, relation }, name, onClose)

  const footer = person && (
    <div className="flex flex-col gap-3">
      <ProblemNotice isUnsure={adding.isUnsure}>{adding.problem}</ProblemNotice>
      <AppButton
        variant="brand"
        size="lg"
        block
        busy={adding.isBusy}
        disabled={!label.trim()}
        onClick={() => void adding.add()}
      >
        {t('add.submit')}
      </AppButton>
    </div>
  )

  return (
    <DetailSheet
      title={t('add.title')}
      status={t('add.a11y')}
      footer={footer}
      busy={adding.isStill}
      tall
      onClose={onClose}
    >
      {person ? (
        <fieldset
          disabled={adding.isStill}
          className="flex min-w-0 flex-col gap-4 [overflow-wrap:anywhere]"
        >
          <div>
            <ListRow
              leading={<NameFace name={name} />}
              title={<bdi>{name}</bdi>}
              caption={person.username && <Username username={person.username} />}
              className="px-0"
            />
            <AppButton variant="text" size="sm" className="-ms-3.5" onClick={() => setPerson(null)}>
              {t('add.changePerson')}
            </AppButton>
          </div>
          <LabelField
            autoFocus
            label={t('add.labelLabel')}
            placeholder={t('add.labelPlaceholder')}
            hint={t('add.labelHelp')}
            value={label}
            onChange={setLabel}
          />
          <RelationChoice chosen={relation} onChoose={setRelation} />
          <MutedText>{t('add.acceptNote', { name })}</MutedText>
        </fieldset>
      ) : (
        <PeopleSearchField
          search={search}
          onPick={setPerson}
          label={t('add.searchLabel')}
          hidesLabel
          placeholder={t('add.searchPlaceholder')}
          noOneFound={`${t('add.noOneFound')} ${t('add.notOpenedHint')}`}
          searchFailed={t('add.searchFailed')}
          resultsClass=""
        />
      )}
    </DetailSheet>
  )
}

interface RelationChoiceProps {
  chosen: FamilyRelation | null
  onChoose: (relation: FamilyRelation | null) => void
}

function RelationChoice({ chosen, onChoose }: RelationChoiceProps) {
  const { t } = useTranslation('family')
  return (
    <fieldset>
      <legend className="mb-2">
        <FieldLabel>{t('add.relationLabel')}</FieldLabel>
      </legend>
      <div className="flex flex-wrap gap-x-2 gap-y-3">
        {FAMILY_RELATIONS.map((one) => (
          <Chip
            key={one}
            pressed={one === chosen}
            onClick={() => onChoose(one === chosen ? null : one)}
          >
            {t(`members.relation.${one}`)}
          </Chip>
        ))}
      </div>
    </fieldset>
  )
}
