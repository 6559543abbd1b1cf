import { Plus, X } from 'lucide-react'
import { type ReactNode, useId, useMemo, useState } from 'react'
import {
  applyRoomSettingsToLists,
  setConversationTitleAvatar,
} from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { Sheet, SheetContent, SheetDescription, SheetTitle } from '#ui/overlays/Sheet.tsx'
import { toast } from '#ui/toast.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { canReachRoom, tellRoom, useModeration } from '../people/admin-actions.ts'
import { PersonRow } from '../people/Person.tsx'
import { Rows } from '../people/Rows.tsx'
import { useConferenceTexts } from '../texts.ts'
import type { ConferenceRoom } from './record.ts'
import { useDeactivation } from './rooms-list.ts'
import { changesOf, formOf, type SettingsForm } from './settings-form.ts'

const SWITCHES = [
  ['allowRaiseHand', 'allowRaiseHand'],
  ['allowComment', 'allowComments'],
  ['isPrivate', 'privateRoom'],
] as const

const ENDINGS = ['terminate', 'deactivate'] as const

interface RoomSettingsSheetProps {
  room: ConferenceRoom
  open: boolean
  onOpenChange(open: boolean): void
  onDeactivateSuccess?(): void
}

/** A room's settings, for its hosts. Fields that they have not touched go on following the room. */
export function RoomSettingsSheet(props: RoomSettingsSheetProps) {
  const { room, open, onOpenChange } = props
  const { t, common } = useConferenceTexts()
  const formId = useId()
  const [edits, setEdits] = useState<Partial<SettingsForm>>({})
  /** A link that is being typed. It counts like those that were added. */
  const [link, setLink] = useState('')
  const [question, setQuestion] = useState<'discard' | (typeof ENDINGS)[number] | null>(null)
  if (!open && (question || link || Object.keys(edits).length > 0)) {
    setEdits({})
    setLink('')
    setQuestion(null)
  }
  const form = { ...formOf(room), ...edits }
  const withLink = link.trim() ? { ...edits, links: [...form.links, link.trim()] } : edits
  const changes = changesOf(room, withLink)
  const edit = (change: Partial<SettingsForm>) => setEdits({ ...edits, ...change })
  const close = () => onOpenChange(false)
  const closeOrAsk = () => (changes ? setQuestion('discard') : close())

  function save(): void {
    if (!form.name.trim()) {
      toast.error(t('roomSettings.toasts.nameRequired'))
      return
    }
    if (!changes || !canReachRoom(room.id)) return
    const { title, settings } = changes
    if (title) {
      tellRoom(room.id, 'chat:update-conversation', { title, avatarUrl: room.avatar || undefined })
    }
    // The room's record is read again when the room tells of the change: sooner, it would be the old one.
    tellRoom(room.id, 'chat:update-room', settings)
    setConversationTitleAvatar(queryClient, room.id, { title })
    applyRoomSettingsToLists(queryClient, room.id, settings)
    toast.success(t('roomSettings.toasts.updated'))
    close()
  }

  function terminate(): void {
    setQuestion(null)
    if (!canReachRoom(room.id)) return
    tellRoom(room.id, 'room:terminate')
    toast.success(t('roomSettings.toasts.terminated'))
    close()
    void queryClient.invalidateQueries({ queryKey: queryKeys.rooms.lists(), refetchType: 'none' })
  }

  const { isDeactivating, deactivate } = useDeactivation(room.id, () => {
    // A call may have taken the room's place meanwhile.
    if (useConferenceStore.getState().joinedConversationId !== room.id) return
    close()
    props.onDeactivateSuccess?.()
  })

  const asking = { onOpenChange: () => setQuestion(null), cancelLabel: common('actions.cancel') }
  return (
    <>
      <Sheet open={open} onOpenChange={closeOrAsk}>
        <SheetContent className="flex w-full flex-col overflow-hidden pb-[calc(max(var(--qu-safe-bottom),var(--qu-keyboard))+1rem)] small:max-w-[26rem]">
          <SheetTitle className="pb-3">{t('roomSettings.title')}</SheetTitle>
          <SheetDescription className="sr-only">{t('roomSettings.srDescription')}</SheetDescription>
          <form
            id={formId}
            onSubmit={(event) => {
              event.preventDefault()
              save()
            }}
            className="-mx-5 min-h-0 flex-1 space-y-6 overflow-y-auto overscroll-contain px-5 pb-4"
          >
            <General
              {...{ form, edit, link, setLink }}
              avatar={room.avatar}
              addLink={() => {
                setEdits(withLink)
                setLink('')
              }}
            />
            <People roomId={room.id} />
            <Section title={t('roomSettings.permissions')}>
              {SWITCHES.map(([field, text]) => (
                <div key={field} className="flex items-center gap-3">
                  <div className="flex-1">
                    <p className="font-medium">{t(`roomSettings.${text}`)}</p>
                    <FieldHint>{t(`roomSettings.${text}Hint`)}</FieldHint>
                  </div>
                  <ToggleSwitch
                    label={t(`roomSettings.${text}`)}
                    checked={form[field]}
                    onChange={(isOn) => edit({ [field]: isOn })}
                  />
                </div>
              ))}
            </Section>
            <Section title={t('roomSettings.dangerZone')}>
              <FieldHint>{t('roomSettings.dangerHint')}</FieldHint>
              <div className="grid grid-cols-2 gap-2">
                {ENDINGS.map((how) => (
                  <AppButton key={how} variant="danger-outline" onClick={() => setQuestion(how)}>
                    {t(`roomSettings.${how}`)}
                  </AppButton>
                ))}
              </div>
            </Section>
          </form>
          <div className="-mx-5 grid grid-cols-2 gap-2 border-t border-hairline px-5 pt-3">
            <AppButton onClick={closeOrAsk}>{common('actions.cancel')}</AppButton>
            <AppButton type="submit" form={formId} variant="brand" disabled={!changes}>
              {t('roomSettings.saveChanges')}
            </AppButton>
          </div>
        </SheetContent>
      </Sheet>
      <ConfirmSheet
        {...asking}
        open={question === 'discard'}
        title={t('roomSettings.unsavedConfirm')}
        confirmLabel={t('roomSettings.discard')}
        onConfirm={close}
      />
      {ENDINGS.map((how) => (
        <ConfirmSheet
          key={how}
          {...asking}
          open={question === how}
          title={t(`roomSettings.${how}Title`)}
          description={t(`roomSettings.${how}Description`)}
          confirmLabel={t(
            isDeactivating ? 'roomSettings.deactivating' : `roomSettings.${how}Confirm`,
          )}
          busy={isDeactivating}
          onConfirm={
            how === 'terminate' ? terminate : () => void deactivate().then(() => setQuestion(null))
          }
        />
      ))}
    </>
  )
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="space-y-3">
      <h3 className="font-bold text-heading">{title}</h3>
      {children}
    </section>
  )
}

interface GeneralProps {
  avatar: string
  form: SettingsForm
  edit(change: Partial<SettingsForm>): void
  link: string
  setLink(link: string): void
  addLink(): void
}

function General({ avatar, form, edit, link, setLink, addLink }: GeneralProps) {
  const { t } = useConferenceTexts()
  const id = useId()
  const avatarUrl = useAssetUrl(avatar)
  const coverUrl = useAssetUrl(form.coverImage)

  return (
    <Section title={t('roomSettings.general')}>
      <div className="grid grid-cols-[auto_1fr] items-end gap-3">
        <Avatar size={52} tone="info">
          {avatarUrl && <AvatarImage src={avatarUrl} alt={t('roomSettings.avatarAlt')} />}
          <AvatarFallback aria-hidden="true">
            {([...form.name][0] ?? 'R').toUpperCase()}
          </AvatarFallback>
        </Avatar>
        <TextField
          label={t('roomSettings.nameLabel')}
          placeholder={t('roomSettings.namePlaceholder')}
          dir="auto"
          value={form.name}
          onChange={(name) => edit({ name })}
        />
      </div>
      {form.coverImage && (
        <div className="grid gap-2">
          <FieldLabel>{t('roomSettings.coverImage')}</FieldLabel>
          <div className="relative h-28 overflow-hidden rounded-field bg-cream-warm">
            {coverUrl && (
              <img
                src={coverUrl}
                alt={t('roomSettings.coverAlt')}
                className="size-full object-cover"
              />
            )}
            <IconButton
              aria-label={t('roomSettings.removeCover')}
              onClick={() => edit({ coverImage: '' })}
              className="absolute end-1 top-1 rounded-pill bg-card"
            >
              <X aria-hidden="true" size={18} />
            </IconButton>
          </div>
        </div>
      )}
      <div className="grid gap-2">
        <FieldLabel htmlFor={`${id}summary`}>{t('roomSettings.summary')}</FieldLabel>
        <Textarea
          id={`${id}summary`}
          rows={3}
          dir="auto"
          placeholder={t('roomSettings.summaryPlaceholder')}
          value={form.summary}
          onChange={({ target }) => edit({ summary: target.value })}
          className="rounded-field border-[1.5px]"
        />
      </div>
      <div className="flex flex-col gap-2">
        <FieldLabel htmlFor={`${id}link`}>{t('roomSettings.links')}</FieldLabel>
        {form.links.map((text, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same link may stand there twice.
          <div key={index} className="flex items-center gap-2 text-small">
            <span dir="ltr" className="min-w-0 flex-1 truncate">
              {text}
            </span>
            <IconButton
              aria-label={t('roomSettings.removeLink')}
              onClick={() => edit({ links: form.links.filter((_, at) => at !== index) })}
            >
              <X aria-hidden="true" size={18} />
            </IconButton>
          </div>
        ))}
        <div className="flex items-center gap-2">
          <input
            id={`${id}link`}
            dir="ltr"
            inputMode="url"
            placeholder="https://example.com"
            value={link}
            onChange={({ target }) => setLink(target.value)}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return
              event.preventDefault()
              addLink()
            }}
            className={fieldInputClass()}
          />
          <IconButton aria-label={t('roomSettings.addLink')} onClick={addLink}>
            <Plus aria-hidden="true" size={20} />
          </IconButton>
        </div>
      </div>
      <TextField
        type="datetime-local"
        dir="ltr"
        label={t('roomSettings.schedule')}
        hint={t('roomSettings.scheduleHint')}
        value={form.schedule}
        onChange={(schedule) => edit({ schedule })}
      />
    </Section>
  )
}

function People({ roomId }: { roomId: string }) {
  const { t, digits } = useConferenceTexts()
  const selfId = useAuthStore((auth) => auth.userId)
  const people = useConferenceStore((state) => state.participants)
  const all = useModeration(roomId)
  const moderation = useMemo(() => ({ ...all, onLowerHand: undefined }), [all])
  return (
    <Section title={`${t('roomSettings.people')} (${digits(people.length)})`}>
      <Rows rows={people} keyOf={({ id }) => id} className="max-h-72">
        {(person) => (
          <PersonRow {...{ person, moderation }} isSelf={person.id === selfId} canManage isHost />
        )}
      </Rows>
    </Section>
  )
}
