/*
 * Asks a host to look after a child on one day between two times. CareRequestPage sees to it that
 * a host profile is there, and CareRequestForm treats the price in it as the one that was read.
 * The fields are kept outside the component, by child and host. A press on send checks them, reads
 * the host and the existing windows again, stops if the price has changed, and otherwise sends the
 * request through useWrite. The outcome leads to the new window, to a toast or to a message above
 * the button.
 */
import { Check } from 'lucide-react'
import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { Person } from '#account/child/records.ts'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { newInList } from '#core/writes/new-in-list.ts'
import { useProfileNames } from '#journey/profile-names.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { lookUp } from '#lib/look-up.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { formatToman } from '#ui/text/money.ts'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { toIsoDay } from '#ui/time/calendar.ts'
import { DatePicker } from '#ui/time/DatePicker.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { LumethConflictError, LumethRequestError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareWindow, HostProfile } from '../api/records.ts'
import { lumethParamsFromView } from '../area/view.ts'
import { lumethKeys } from '../keys.ts'
import { usePartyName } from '../names.ts'
import { ResponsibilityNote } from '../parts/ResponsibilityNote.tsx'
import { TimeSelect } from '../parts/TimeSelect.tsx'
import { careHours, careInstant, estimateCarePrice, isPastInstant } from '../rules/care-time.ts'
import { formatDecimal } from '../rules/labels.ts'
import { IranTime } from '../window/IranTime.tsx'
import { hasSamePrice, isWindowOf, PriceChangedError, SHAREABLE_SECTIONS } from './care-request.ts'

/** What is typed for a care request, by child and host. */
const requests = keepForms(
  {
    date: '',
    start: '10:00',
    end: '13:00',
    note: '',
    sections: [...SHAREABLE_SECTIONS] as string[],
  },
  ({ note }) => note,
)

type CareRequestFields = ReturnType<typeof requests.useForm>
/**
 * The id is all that is used afterwards, so a window found in the list serves as well as the
 * answer to the request.
 */
type Sent = Pick<CareWindow, 'id'>

interface RequestProps {
  person: Person
  onBack: () => void
  onSent: (windowId: string) => void
}

/** Reads the host first, unless the page that led here has done so. */
export function CareRequestPage({
  uid,
  host,
  ...props
}: RequestProps & { uid: string; host?: HostProfile | null }) {
  const { t } = useTranslation('lumeth')
  // Whoever has read a price must not find another one in its place without a word.
  const load = async () => host ?? lumethApi.host(uid)
  // A host that was handed over stands in until there is data, so the form shows on the first
  // render. Without one, `known` stays empty and the loading or error state below is shown.
  const { data: known = host, ...loader } = useLoader(lumethKeys.host(uid), load, { once: true })
  if (known) return <CareRequestForm host={known} {...props} />
  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader
        title={
          <span aria-busy={loader.state.status === 'loading'}>{t('care.requestTitleNoHost')}</span>
        }
        onBack={props.onBack}
        backLabel={t('care.back')}
      />
      <Loaded {...loader} loading={t('list.loading')} failed={t('hostPage.error')} />
    </div>
  )
}

/** A request overlaps itself when the browser has sent it twice. */
const isOverlap = (failure: unknown) =>
  failure instanceof LumethConflictError ||
  (failure instanceof LumethRequestError && failure.code === 'overlapping_window')

function CareRequestForm({ host, person, onBack, onSent }: RequestProps & { host: HostProfile }) {
  const { t } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const name = usePartyName(host.uid, host.name, '')
  const dateId = useId()
  // Names both the kept fields and the write. Without the child and the host in it, a draft or a
  // running request would turn up in the form for another one.
  const subject = `${person.id}/${host.uid}`
  const form = requests.useForm(subject)
  const { date, start, end, note, sections } = form
  const [invalid, setInvalid] = useState<string | null>(null)
  // The last complaint goes with any edit, since it was about values that may have just been
  // corrected.
  function change(part: Partial<CareRequestFields>): void {
    setInvalid(null)
    requests.change(subject, part)
  }
  const navigate = useNavigate()
  const title = name
    ? t('care.requestTitle', { name: isolated(name) })
    : t('care.requestTitleNoHost')

  const { write, isBusy, isStill, isUnsure, problem } = useWrite<Sent, CareRequestFields>(
    `care request ${subject}`,
    {
      // Who is asking another host meanwhile must not take it for that request.
      about: title,
      // A changed price has its own text. Otherwise the service's code is looked up among the
      // `care.error` texts; a failure without a code, or with one that has no text, gets the
      // general message.
      failed(failure) {
        if (failure instanceof PriceChangedError) return t('care.priceChanged')
        const code = failure instanceof LumethRequestError ? failure.code : ''
        return lookUp(t('care.error', { returnObjects: true }), code) ?? t('care.failed')
      },
      unsure: t('care.unsureRequest'),
      // `carries` holds the fields as they were at the press, and the kept form is discarded by
      // them. If the result is still wanted, the screen moves on to the window; if not, a toast
      // offers the way there and leaves the user in place.
      onSaved({ result: { id }, carries, isWanted }) {
        requests.discard(subject, carries)
        if (isWanted) return onSent(id)
        const view = lumethParamsFromView({ name: 'window', windowId: id })
        // A view without parameters leads to the plain journey page.
        const open = () => void navigate(`/journey?${new URLSearchParams(view ?? {})}`)
        toast.success(t('care.sent'), { action: { label: common('actions.open'), onClick: open } })
      },
    },
  )
  const startsAt = careInstant(date, start)
  const endsAt = careInstant(date, end)
  // Zero also stands for "not known yet", when one of the two instants is missing. PricePreview
  // then shows no amount, and `send` goes no further.
  const hours = startsAt && endsAt ? careHours(startsAt, endsAt) : 0

  // The first check that fails sets the message and ends the press, with nothing sent. The date
  // comes first because the times cannot be judged without it.
  function send(): Promise<void> | undefined {
    // Kept in a constant so that the check below also tells TypeScript that both instants exist,
    // which the rest of the method needs.
    const isWhole = startsAt && endsAt && hours > 0
    setInvalid(null)
    if (!date) return void setInvalid(t('care.invalidDate'))
    if (!isWhole) return void setInvalid(t('care.invalidTimes'))
    // While isStill holds, the fields are locked and the start could not be corrected. A press on
    // the same request must therefore get through even if its start has passed in the meantime.
    if (isPastInstant(startsAt) && !isStill) return void setInvalid(t('care.startInPast'))
    const request = {
      hostUid: host.uid,
      personId: person.id,
      startsAt,
      endsAt,
      note: note.trim(),
      sections,
    }
    // `isWindowOf` compares a window with exactly this request. That is how a request whose answer
    // was lost can be recognised in the list instead of being sent again.
    const { known, find } = newInList(lumethApi.windows, (one) => isWindowOf(request, one))
    return write({
      // Runs before the request goes out. Both reads are needed: if one fails, the whole step
      // fails.
      async known() {
        const [now, windows] = await Promise.all([lumethApi.host(host.uid), known()])
        if (hasSamePrice(now, host)) return windows
        // Puts the new price into the cache under the key that the page reads, then gives up this
        // press. The host's new price has to be read and agreed to with another press.
        void keepAnswer(queryClient, lumethKeys.host(host.uid), now)
        throw new PriceChangedError()
      },
      find,
      carries: form,
      // The host would be asked for the same hours twice, and each of them could be accepted and paid.
      second: 'harm',
      send: () => lumethApi.requestWindow(request),
      mayBeEcho: isOverlap,
    })
  }

  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader
        // Cut, it would not say who is asked.
        title={
          <span className="block whitespace-normal text-lead leading-tight [overflow-wrap:anywhere]">
            {title}
          </span>
        }
        onBack={onBack}
        backLabel={t('care.back')}
      />
      <Notice>
        <ResponsibilityNote />
      </Notice>
      <Card className="grid gap-3">
        <SectionTitle className="text-body">{t('host.when.title')}</SectionTitle>
        <div className="grid gap-2">
          <FieldLabel id={`${dateId}-label`}>{t('care.date')}</FieldLabel>
          <DatePicker
            id={dateId}
            aria-labelledby={`${dateId}-label ${dateId}`}
            value={date}
            onChange={(day) => change({ date: day })}
            minDate={toIsoDay(new Date())}
            disabled={isStill}
          />
        </div>
        <fieldset
          disabled={isStill}
          className="grid min-w-0 grid-cols-[repeat(auto-fit,minmax(min(9.5rem,100%),1fr))] gap-3"
        >
          <TimeSelect
            label={t('care.start')}
            value={start}
            onChange={(time) => change({ start: time })}
          />
          <TimeSelect
            label={t('care.end')}
            value={end}
            onChange={(time) => change({ end: time })}
          />
        </fieldset>
        {startsAt && endsAt && <IranTime startsAt={startsAt} endsAt={endsAt} />}
      </Card>
      {/* A section that is taken off while the request travels would be shared all the same. */}
      <SectionChoice
        chosen={sections}
        onChange={(keys) => !isStill && change({ sections: keys })}
      />
      <Card className="grid gap-3">
        <Fact label={t('care.child')} value={person.firstName} />
        <hr className="border-hairline" />
        <WritingField
          label={t('care.note')}
          placeholder={t('care.notePh')}
          readOnly={isStill}
          value={note}
          onChange={(text) => change({ note: text })}
        />
      </Card>
      <PricePreview host={host} hours={hours} />
      <ProblemNotice isUnsure={isUnsure} className="scroll-mb-40">
        {invalid ?? problem}
      </ProblemNotice>
      <AppButton
        variant="primary"
        size="lg"
        busy={isBusy}
        // The second half of a double press must not agree to a price that the first has brought.
        value={`${host.price.kind} ${host.price.amountToman}`}
        onClick={send}
      >
        {t(isBusy ? 'care.sending' : 'care.send')}
      </AppButton>
    </div>
  )
}

/**
 * Chips for the profile sections that the host may see, with one more that takes or clears them
 * all. They hold no state, so a tap changes nothing when the parent ignores it, as it does while
 * the request is fixed.
 */
function SectionChoice({
  chosen,
  onChange,
}: {
  chosen: string[]
  onChange: (keys: string[]) => void
}) {
  const { t } = useTranslation('lumeth')
  const { sectionTitle } = useProfileNames()
  // Comparing lengths is enough because `chosen` starts as a copy of the full list, and the
  // toggles below neither add a key twice nor bring in a foreign one.
  const hasAll = chosen.length === SHAREABLE_SECTIONS.length
  return (
    <Card role="group" aria-label={t('care.sections')} className="grid gap-3">
      <div className="qu-beside">
        <SectionTitle className="text-body">{t('care.sections')}</SectionTitle>
        <Chip
          pressed={hasAll}
          icon={hasAll && <Check />}
          onClick={() => onChange(hasAll ? [] : [...SHAREABLE_SECTIONS])}
        >
          {t('care.sectionAll')}
        </Chip>
      </div>
      <MutedText>{t('care.sectionsNote')}</MutedText>
      <div className="flex flex-wrap gap-x-2 gap-y-3">
        {SHAREABLE_SECTIONS.map((key) => {
          const isChosen = chosen.includes(key)
          // Builds a new array and leaves `chosen`, which belongs to the kept form, untouched. A
          // key that is taken off and put back moves to the end: a, b, c becomes b, c and then b,
          // c, a. The chips stay where they are, as they follow SHAREABLE_SECTIONS.
          const toggled = isChosen ? chosen.filter((one) => one !== key) : [...chosen, key]
          return (
            <Chip
              key={key}
              pressed={isChosen}
              icon={isChosen && <Check />}
              onClick={() => onChange(toggled)}
            >
              {sectionTitle({ key, name: key })}
            </Chip>
          )
        })}
      </div>
    </Card>
  )
}

/**
 * Shows what the chosen hours would cost, worked out anew on each render from the host's price, so
 * it follows every change of date or time.
 */
function PricePreview({ host, hours }: { host: HostProfile; hours: number }) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const estimate = estimateCarePrice(host, hours)

  // The order of the tests matters. A null estimate means that the price is open to negotiation,
  // and a free host costs nothing however long the care lasts. Only after these do zero hours mean
  // that a date is still needed; tested first, they would make a free host seem to have a price to
  // come.
  function line() {
    if (estimate === null) return t('card.negotiableShort')
    if (host.price.kind === 'free') return t('care.priceFree')
    if (hours === 0) return t('care.priceAfterDate')
    // `count` lets i18next choose the plural form, while `hours` is the formatted number that is
    // read.
    return t('care.priceComputed', {
      amount: formatToman(estimate, language),
      count: hours,
      hours: formatDecimal(hours, language, 2),
    })
  }

  return (
    <Card className="grid gap-1">
      <Fact label={t('care.price')} value={line()} />
      {estimate === null && <MutedText>{t('care.priceNegotiable')}</MutedText>}
    </Card>
  )
}

/**
 * The `bdi` keeps a value in another script, such as a Latin name on a right-to-left page, from
 * upsetting the order of the text around it.
 */
function Fact({ label, value }: { label: string; value: string }) {
  return (
    <p className="flex flex-wrap items-baseline justify-between gap-x-3">
      <span className="text-small text-text-muted">{label}</span>
      <bdi className="font-bold text-heading">{value}</bdi>
    </p>
  )
}
