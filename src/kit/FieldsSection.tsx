/*
 * Shows form controls in three blocks that share no state with each other. The first drives
 * several switches from one boolean, the second leaves its inputs to the DOM, and the third keeps
 * picked dates in state and prints them below the pickers. Labels, hints and errors are tied to
 * their fields by ids built from useId.
 */
import { useId, useState } from 'react'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { Switch } from '#ui/controls/Switch.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ProgressBar } from '#ui/status/ProgressBar.tsx'
import { type BirthDateParts, BirthDatePicker } from '#ui/time/BirthDatePicker.tsx'
import { toIsoDay } from '#ui/time/calendar.ts'
import { DatePicker } from '#ui/time/DatePicker.tsx'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

export function FieldsSection() {
  return (
    <>
      <SwitchesBlock />
      <FormBlock />
      <DatesBlock />
    </>
  )
}

/**
 * One boolean feeds the working switches, so a change to one of them is seen at once in the
 * others. The tabs are given just a default value and keep no state here; their two panels show
 * the progress bar at 3 of 5 and at 0 of 5.
 */
function SwitchesBlock() {
  const text = useKitTexts()
  // The second toggle shows the opposite of this value and therefore negates what it reports.
  // While this is true that toggle is off; turning it on reports true, which stores false, and the
  // first toggle and the Switch go off. The disabled toggle is fixed as checked and does not
  // follow this value.
  const [isOn, setOn] = useState(true)
  return (
    <KitBlock title="ToggleSwitch · Switch · Tabs · ProgressBar">
      <div className="flex flex-wrap items-center gap-x-2.5">
        <ToggleSwitch checked={isOn} onChange={setOn} label={text.notifications} />
        <ToggleSwitch checked={!isOn} onChange={(on) => setOn(!on)} label={text.appLock} />
        <ToggleSwitch checked disabled onChange={setOn} label={text.disabled} />
        <Switch checked={isOn} onCheckedChange={setOn} aria-label={text.notifications} />
      </div>
      <Tabs defaultValue="media">
        <TabsList>
          <TabsTrigger value="media">{text.media}</TabsTrigger>
          <TabsTrigger value="files">{text.files}</TabsTrigger>
        </TabsList>
        <TabsContent value="media">
          <ProgressBar value={3} total={5} aria-label={text.progress} />
        </TabsContent>
        <TabsContent value="files">
          <ProgressBar value={0} total={5} aria-label={text.progress} />
        </TabsContent>
      </Tabs>
    </KitBlock>
  )
}

/**
 * The inputs are uncontrolled: what is typed stays in the DOM and is not read here. A defaultValue
 * counts only when an input mounts, so the child's name is also its key. When the language changes
 * that name, the input is mounted anew with the new text, and anything typed in it is lost. The
 * phone field needs no such key, as its value is the same in both languages.
 */
function FormBlock() {
  const text = useKitTexts()
  // A prefix for the ids in this block, such as the one ending in "phone" and the one ending in
  // "error". Each htmlFor and aria-describedby must use the same ending as its target, or the
  // label or hint comes loose from the field. The compact pair carries its own aria-labels,
  // because the label above it points at no field.
  const id = useId()
  return (
    <KitBlock title="Field: label, hint, error" className="medium:col-span-12 wide:col-span-8">
      <div className="grid items-start gap-x-6 gap-y-5 medium:grid-cols-2">
        <div className="grid gap-1.5">
          <FieldLabel htmlFor={`${id}name`}>{text.firstName}</FieldLabel>
          <input
            id={`${id}name`}
            placeholder={text.firstNameExample}
            aria-describedby={`${id}hint`}
            className={fieldInputClass()}
          />
          <FieldHint id={`${id}hint`}>{text.firstNameHint}</FieldHint>
        </div>
        <div className="grid gap-1.5">
          <FieldLabel htmlFor={`${id}child`}>{text.childName}</FieldLabel>
          <input
            key={text.nika}
            id={`${id}child`}
            defaultValue={text.nika}
            className={fieldInputClass()}
          />
        </div>
        <div className="grid gap-1.5">
          <FieldLabel htmlFor={`${id}phone`}>{text.phone}</FieldLabel>
          <input
            id={`${id}phone`}
            dir="ltr"
            type="tel"
            defaultValue="912 000"
            aria-invalid="true"
            aria-describedby={`${id}error`}
            className={fieldInputClass(true)}
          />
          <FieldHint id={`${id}error`} error>
            {text.phoneIncomplete}
          </FieldHint>
        </div>
        <div className="grid gap-1.5">
          <FieldLabel>{text.compact}</FieldLabel>
          <TextInput aria-label={text.groupName} placeholder={text.groupName} />
          <Textarea aria-label={text.aboutGroup} placeholder={text.aboutGroup} />
        </div>
      </div>
    </KitBlock>
  )
}

/**
 * The type is written out so that useState takes the state as BirthDateParts; from the bare object
 * it would infer parts that can be nothing but null.
 */
const NO_DATE: BirthDateParts = { year: null, month: null, day: null }

function DatesBlock() {
  const text = useKitTexts()
  const id = useId()
  // The birth date is kept twice: the separate parts, which go back into the picker, and the
  // string in born, which is just printed. An empty string is printed as a dash.
  const [parts, setParts] = useState(NO_DATE)
  const [born, setBorn] = useState('')
  // Held as a string that goes both to the picker and to the line below it, with empty meaning no
  // date. The earliest day allowed is worked out from the clock on each render, so it moves on
  // after midnight once the block renders again.
  const [deadline, setDeadline] = useState('')
  return (
    <KitBlock title="BirthDatePicker · DatePicker">
      <div className="grid gap-1.5">
        <FieldLabel id={`${id}born`}>{text.birthDate}</FieldLabel>
        <BirthDatePicker
          aria-labelledby={`${id}born`}
          parts={parts}
          onPartsChange={setParts}
          onChange={setBorn}
        />
        <FieldHint>
          <bdi data-testid="birth-date">{born || '–'}</bdi>
        </FieldHint>
      </div>
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={`${id}deadline`}>{text.deadline}</FieldLabel>
        <DatePicker
          id={`${id}deadline`}
          value={deadline}
          onChange={setDeadline}
          placeholder={text.noDeadline}
          minDate={toIsoDay(new Date())}
        />
        <FieldHint>
          <bdi data-testid="deadline">{deadline || '–'}</bdi>
        </FieldHint>
      </div>
    </KitBlock>
  )
}
