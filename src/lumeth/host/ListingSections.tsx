/*
 * Draws the sections of the form in which a host fills in a listing, and holds no answers of its
 * own. What is shown comes from `form`; a change goes out through `edit` as a function that gets
 * the form as it then stands and returns the next one. `fieldsIn` makes the value and `onChange`
 * pair for fields inside a group, while fields at the top of the listing, such as `education` and
 * `about`, call `edit` themselves. Problems are found elsewhere and passed in, and are shown under
 * the inputs that cause them.
 */
import { Plus, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { HOST_DAYS, HOST_HANDLE_KEYS, type HostListingFields } from '../api/records.ts'
import { TimeSelect } from '../parts/TimeSelect.tsx'
import { Labelled, NumberField, Pair, SwitchLine } from './FormParts.tsx'
import { HomePhotos } from './HomePhotos.tsx'
import { type ListingProblem, withHandleChoice } from './listing.ts'

export interface FieldsProps {
  /**
   * The form as drawn, for reading only: a change is built on the form that `edit` hands over,
   * which may be newer.
   */
  form: HostListingFields
  edit: (change: (form: HostListingFields) => HostListingFields) => void
  /**
   * Codes of the kind that `validateHostListing` returns. Only the sections for hours and for
   * price show theirs.
   */
  problems: ListingProblem[]
}

/**
 * The parts of a listing that are objects. Lists and plain values such as `canHandle` or `about`
 * can't be added, because `fieldsIn` spreads the group to change one key of it.
 */
type Group = 'whoIsHome' | 'home' | 'availability' | 'experience' | 'price'

/** Gives a field of the group its value and the way to change it. */
function fieldsIn<Name extends Group>({ form, edit }: FieldsProps, name: Name) {
  // `Key` is bound at each call, so that the value and its `onChange` keep the type of that one
  // field. For example, `field('floor').onChange(3)` in the group `home` gives `{ ...now, home: {
  // ...now.home, floor: 3 } }`, and leaves the rest of `now` as it was.
  return <Key extends keyof HostListingFields[Name]>(key: Key) => ({
    value: form[name][key],
    onChange: (value: HostListingFields[Name][Key]) =>
      edit((now) => ({ ...now, [name]: { ...now[name], [key]: value } })),
  })
}

const CHIPS = 'flex flex-wrap gap-x-2 gap-y-3'

/**
 * A child here is only an age, and 0 stands for one that is not filled in. A new row starts at 0
 * and is drawn empty through `age || null`; clearing the input gives null, which is stored as 0
 * again. A 0 that somebody types therefore looks empty too.
 */
export function WhoFields(props: FieldsProps) {
  const { t } = useTranslation('lumeth')
  const field = fieldsIn(props, 'whoIsHome')
  // The list is one field and is replaced as a whole, built from the children as drawn. Removing
  // place 1 of the ages 4, 7 and 9 leaves 4 and 9, and the row of 9 moves up to key 1.
  const { value: children, onChange: setChildren } = field('otherChildren')
  return (
    <>
      <TextField
        label={t('host.who.adults')}
        placeholder={t('host.who.adultsPh')}
        {...field('adults')}
      />
      <Labelled label={t('host.who.children')}>
        <div className="grid justify-items-start gap-2">
          {children.map(({ age }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a child is nothing here but its place.
            <div key={index} className="grid grid-cols-[7rem_auto] items-end gap-1">
              <NumberField
                label={t('host.who.childAge')}
                value={age || null}
                onChange={(typed) =>
                  setChildren(children.map((one, at) => (at === index ? { age: typed ?? 0 } : one)))
                }
              />
              <IconButton
                // The next child takes over the button, and the focus: `value` tells a double press from two.
                value={children.length}
                aria-label={t('host.who.removeChild')}
                className="mb-1"
                onClick={() => setChildren(children.filter((_, at) => at !== index))}
              >
                <X aria-hidden="true" size={20} />
              </IconButton>
            </div>
          ))}
          <AppButton size="sm" onClick={() => setChildren([...children, { age: 0 }])}>
            <Plus aria-hidden="true" size={18} />
            {t('host.who.addChild')}
          </AppButton>
        </div>
      </Labelled>
      <TextField label={t('host.who.pets')} placeholder={t('host.who.petsPh')} {...field('pets')} />
    </>
  )
}

/**
 * The photos don't go through `field`, because `HomePhotos` hands over a function of the list
 * instead of a finished list. It is applied to `now.home.photoRefs`, so a photo that is ready late
 * joins the list of that moment and doesn't bring back the one that was drawn. Pressing the street
 * chip that is chosen already writes the same value again and doesn't clear it.
 */
export function HomeFields(props: FieldsProps) {
  const { t } = useTranslation('lumeth')
  const field = fieldsIn(props, 'home')
  const { home } = props.form
  return (
    <>
      <Pair>
        <NumberField label={t('host.home.size')} {...field('sizeM2')} />
        {/* A phone's keys for numbers may lack the minus of a basement. */}
        <NumberField
          label={t('host.home.floor')}
          hint={t('host.home.floorHint')}
          inputMode="text"
          {...field('floor')}
        />
      </Pair>
      <div>
        {(['lift', 'yard', 'stairs', 'calmRoom'] as const).map((key) => (
          <SwitchLine
            key={key}
            label={t(`host.home.${key}`)}
            checked={home[key]}
            onChange={field(key).onChange}
          />
        ))}
      </div>
      <Labelled label={t('host.home.street')}>
        <div className={CHIPS}>
          {(['quiet', 'busy'] as const).map((noise) => (
            <Chip
              key={noise}
              pressed={home.streetNoise === noise}
              onClick={() => field('streetNoise').onChange(noise)}
            >
              {t(`host.home.${noise}`)}
            </Chip>
          ))}
        </div>
      </Labelled>
      <HomePhotos
        photoRefs={home.photoRefs}
        onChange={(change) =>
          props.edit((now) => ({
            ...now,
            home: { ...now.home, photoRefs: change(now.home.photoRefs) },
          }))
        }
      />
    </>
  )
}

/**
 * The hours must run forward within one day: `validateHostListing` refuses a start that is not
 * before the end, so 16:00 to 16:00 and 20:00 to 08:00 both give `invalidHours`.
 */
export function WhenFields(props: FieldsProps) {
  const { t } = useTranslation('lumeth')
  const field = fieldsIn(props, 'availability')
  // A press takes out a day that is in the list and otherwise adds it at the end. The list so
  // keeps the order of pressing, while the chips keep that of `HOST_DAYS`: Saturday and then
  // Monday is stored in that order.
  const { value: days, onChange: setDays } = field('days')
  return (
    <>
      <Labelled label={t('host.when.days')}>
        <div className={CHIPS}>
          {HOST_DAYS.map((day) => (
            <Chip
              key={day}
              pressed={days.includes(day)}
              onClick={() =>
                setDays(days.includes(day) ? days.filter((one) => one !== day) : [...days, day])
              }
            >
              {t(`host.day.${day}`)}
            </Chip>
          ))}
        </div>
      </Labelled>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(9.5rem,100%),1fr))] gap-3">
        <TimeSelect label={t('host.when.from')} {...field('from')} />
        <TimeSelect label={t('host.when.to')} {...field('to')} />
      </div>
      <Pair>
        <NumberField label={t('host.when.maxHours')} {...field('maxHours')} />
        <NumberField label={t('host.when.maxChildren')} {...field('maxChildren')} />
      </Pair>
      <Problem name="invalidHours" problems={props.problems} />
    </>
  )
}

/**
 * `education` is drawn here but lies at the top of the listing, outside the group `experience`, so
 * it needs an `edit` of its own. `hostFieldSection` points a refusal of it to this section too;
 * moving the input means changing that table as well.
 */
export function ExperienceFields(props: FieldsProps) {
  const { t } = useTranslation('lumeth')
  const field = fieldsIn(props, 'experience')
  return (
    <>
      <Pair>
        <NumberField label={t('host.experience.years')} {...field('yearsWithAutisticChild')} />
        <NumberField label={t('host.experience.ownChildAge')} {...field('ownChildAge')} />
      </Pair>
      <TextField
        label={t('host.experience.job')}
        placeholder={t('host.experience.jobPh')}
        {...field('jobOrTraining')}
      />
      <TextField
        label={t('host.education.title')}
        placeholder={t('host.education.ph')}
        value={props.form.education}
        onChange={(education) => props.edit((now) => ({ ...now, education }))}
      />
    </>
  )
}

/**
 * Each need has two chips, and `${answer}Handle` names the list that a chip stands for,
 * `canHandle` or `cannotHandle`. `withHandleChoice` keeps a need out of one list when it enters
 * the other, and a second press on the same chip leaves it in neither. Needs in the form that
 * `HOST_HANDLE_KEYS` lacks are not drawn, but stay in their lists.
 */
export function HandleFields({ form, edit }: FieldsProps) {
  const { t } = useTranslation('lumeth')
  return HOST_HANDLE_KEYS.map((key) => (
    <div key={key} className="flex flex-wrap items-center gap-2 border-t border-hairline pt-3">
      <span className="flex-[1_1_8rem]">{t(`host.handle.${key}`)}</span>
      <div
        role="radiogroup"
        aria-label={t(`host.handle.${key}`)}
        className="flex flex-wrap gap-x-2 gap-y-3"
      >
        {(['can', 'cannot'] as const).map((answer) => (
          <Chip
            key={answer}
            role="radio"
            pressed={form[`${answer}Handle`].includes(key)}
            onClick={() => edit((now) => withHandleChoice(now, key, `${answer}Handle`))}
          >
            {t(`host.handle.${answer}`)}
          </Chip>
        ))}
      </div>
    </div>
  ))
}

/**
 * Kind and amount are replaced together, so that no amount stays behind on a price that isn't
 * hourly. Going from hourly at 90000 to free sets the amount to null; going back to hourly finds
 * null, which counts as `invalidPrice` until a number above 0 is typed.
 */
export function PriceFields(props: FieldsProps) {
  const { t } = useTranslation('lumeth')
  const { price } = props.form
  return (
    <>
      <div role="radiogroup" aria-label={t('host.price.title')} className={CHIPS}>
        {(['free', 'hourly', 'negotiable'] as const).map((kind) => (
          <Chip
            key={kind}
            role="radio"
            pressed={price.kind === kind}
            onClick={() =>
              props.edit((now) => ({
                ...now,
                price: { kind, amountToman: kind === 'hourly' ? now.price.amountToman : null },
              }))
            }
          >
            {t(`host.price.${kind}`)}
          </Chip>
        ))}
      </div>
      {price.kind === 'hourly' && (
        <NumberField
          isToman
          label={t('host.price.amount')}
          dir="ltr"
          inputMode="numeric"
          {...fieldsIn(props, 'price')('amountToman')}
        />
      )}
      <Problem name="invalidPrice" problems={props.problems} />
      <MutedText>{t('host.bankNote')}</MutedText>
    </>
  )
}

/**
 * Both fields lie at the top of the listing, and `hostFieldSection` sends refusals of either one
 * here. `Textarea` reports an event and not a bare value, hence the unpacking in its `onChange`.
 */
export function AboutFields({ form, edit }: FieldsProps) {
  const { t } = useTranslation('lumeth')
  return (
    <>
      <Textarea
        aria-label={t('host.about.title')}
        placeholder={t('host.about.ph')}
        value={form.about}
        className="min-h-24 rounded-field border-[1.5px] px-3.5 medium:text-body"
        onChange={({ target: { value: about } }) => edit((now) => ({ ...now, about }))}
      />
      <div>
        <SwitchLine
          label={t('host.paused')}
          checked={form.listingPaused}
          onChange={(listingPaused) => edit((now) => ({ ...now, listingPaused }))}
        />
        <MutedText>{t('host.pausedNote')}</MutedText>
      </div>
    </>
  )
}

/**
 * `name` serves both as the code to look for and as the end of the translation key, so a new
 * `ListingProblem` needs a text under `host.` with the same name.
 */
function Problem({ name, problems }: { name: ListingProblem; problems: ListingProblem[] }) {
  const { t } = useTranslation('lumeth')
  if (!problems.includes(name)) return null
  return (
    <Notice tone="error" role="alert">
      {t(`host.${name}`)}
    </Notice>
  )
}
