/*
 * Lets the user choose a microphone and a camera, in a dialog before going live and in a menu
 * while a stream is being sent. GoLiveDialog checks access on each opening, shows what fits the
 * permission and hands the chosen ids to onGoLive. DeviceMenu reads the open tracks of the stream
 * to mark the devices in use and reports another pick through onDeviceChange. Both take their
 * kinds and labels from the same place and leave the actual switching to the callbacks.
 */
import { Check, SlidersHorizontal } from 'lucide-react'
import { Fragment, useEffect, useId, useRef, useState } from 'react'
import { trackOf } from '#live/capture/tracks.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#ui/controls/DropdownMenu.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { SelectField } from '#ui/controls/SelectField.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#ui/overlays/Dialog.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useConferenceTexts } from '../texts.ts'
import {
  type Access,
  checkAccess,
  chosenAmong,
  type Device,
  listDevices,
  requestAccess,
} from './media-devices.ts'

/**
 * `kind` is matched against the listed devices, `track` is what trackOf takes, and `name` and
 * `none` complete text keys, for which `as const` keeps the literal types. The order here is the
 * order on screen.
 */
const KINDS = [
  { kind: 'audioinput', track: 'audio', name: 'microphone', none: 'noMicrophones' },
  { kind: 'videoinput', track: 'video', name: 'camera', none: 'noCameras' },
] as const

/**
 * Set again at each opening, so that the devices of an earlier one are not offered while the check
 * runs.
 */
const CHECKING: Access = { permission: 'checking', devices: [] }

/**
 * Browsers may leave a label empty until permission is given. Such a device goes by its kind and
 * position: a camera at position 2 gets the text 'cameraN' with the number 2 in the user's digits.
 */
function useDeviceLabel() {
  const { t, digits } = useConferenceTexts()
  return ({ label, kind, position }: Device) =>
    label ||
    t(`conference.devices.${kind === 'audioinput' ? 'microphone' : 'camera'}N`, {
      num: digits(position),
    })
}

interface GoLiveDialogProps {
  open: boolean
  onOpenChange(open: boolean): void
  /** Without an id there is no device of that kind. */
  onGoLive(microphoneId?: string, cameraId?: string): void
}

/** Asks for permission and for the devices. It starts nothing itself. */
export function GoLiveDialog({ open, onOpenChange, onGoLive }: GoLiveDialogProps) {
  const { t, common } = useConferenceTexts()
  const labelOf = useDeviceLabel()
  const id = useId()
  const [{ permission, devices }, setAccess] = useState(CHECKING)
  const [isRequesting, setRequesting] = useState(false)
  // The picks by kind. They are not reset when the dialog opens again; chosenAmong weighs them
  // against the devices listed at that moment.
  const [remembered, remember] = useState<Partial<Record<Device['kind'], string>>>({})
  // Raising it is how a retry after a refusal runs the effect below again.
  const [tries, setTries] = useState(0)
  // Stands for the current opening, so that request() can tell whether the one it began in is
  // still there. It starts as over because nothing has been opened yet.
  const opening = useRef({ isOver: true })
  const chosen = (kind: Device['kind']) => chosenAmong(devices, kind, remembered[kind])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each try checks again.
  useEffect(() => {
    if (!open) return
    // Each run has its own object, and the cleanup marks only that one. An answer that comes after
    // closing or after a retry finds its own mark and is dropped.
    const mine = { isOver: false }
    opening.current = mine
    setAccess(CHECKING)
    // A request cut short by closing returns without clearing this flag, so the next opening has
    // to do it or its button would start out busy.
    setRequesting(false)
    void checkAccess().then((access) => mine.isOver || setAccess(access))
    return () => {
      mine.isOver = true
    }
  }, [open, tries])

  async function request(): Promise<void> {
    // Taken before the await, because the ref may hold a later opening by the time the answer is
    // there. If the dialog is closed and opened again meanwhile, the old answer changes nothing in
    // the new one.
    const mine = opening.current
    setRequesting(true)
    const access = await requestAccess(() => !mine.isOver)
    if (mine.isOver) return
    setAccess(access)
    setRequesting(false)
  }

  const words = (key: 'permissionNeeded' | 'denied', more: 'permission' | 'denied') => (
    <div role="status">
      <p className="font-bold text-heading">{t(`conference.goLiveDialog.${key}`)}</p>
      <p className="mt-1 text-small text-text-secondary">
        {t(`conference.goLiveDialog.${more}Explain`)}
      </p>
    </div>
  )

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('conference.goLiveDialog.title')}</DialogTitle>
          <DialogDescription>{t('conference.goLiveDialog.description')}</DialogDescription>
        </DialogHeader>
        {permission === 'checking' && (
          <p
            role="status"
            className="flex items-center justify-center gap-2 py-8 text-text-secondary"
          >
            <Spinner />
            {t('conference.goLiveDialog.checking')}
          </p>
        )}
        {permission === 'prompt' && (
          <>
            {words('permissionNeeded', 'permission')}
            <AppButton variant="brand" busy={isRequesting} onClick={() => void request()}>
              {t(`conference.goLiveDialog.${isRequesting ? 'requesting' : 'allow'}`)}
            </AppButton>
          </>
        )}
        {permission === 'denied' && (
          <>
            {words('denied', 'denied')}
            <AppButton onClick={() => setTries(tries + 1)}>{common('actions.retry')}</AppButton>
          </>
        )}
        {permission === 'granted' && (
          <>
            {KINDS.map(({ kind, name, none }) => (
              <div key={kind} className="flex flex-col gap-2">
                <FieldLabel htmlFor={chosen(kind) && id + kind}>
                  {t(`conference.devices.${name}`)}
                </FieldLabel>
                {chosen(kind) ? (
                  <SelectField
                    id={id + kind}
                    value={chosen(kind)}
                    onChange={({ target }) => remember({ ...remembered, [kind]: target.value })}
                  >
                    {devices
                      .filter((device) => device.kind === kind)
                      .map((device) => (
                        <option key={device.deviceId} value={device.deviceId}>
                          {labelOf(device)}
                        </option>
                      ))}
                  </SelectField>
                ) : (
                  <p className="text-small text-text-muted">{t(`conference.devices.${none}`)}</p>
                )}
              </div>
            ))}
            <DialogFooter>
              <AppButton onClick={() => onOpenChange(false)}>{common('actions.cancel')}</AppButton>
              <AppButton
                variant="brand"
                onClick={() => {
                  onGoLive(chosen('audioinput'), chosen('videoinput'))
                  onOpenChange(false)
                }}
              >
                {t('conference.controls.goLive')}
              </AppButton>
            </DialogFooter>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}

interface DeviceMenuProps {
  /** What is being sent. */
  stream: MediaStream
  onDeviceChange(kind: MediaDeviceKind, deviceId: string): void
  className: string
}

/** Another microphone or camera in place of the one that is open, or of the camera that is off. */
export function DeviceMenu({ stream, onDeviceChange, className }: DeviceMenuProps) {
  const { t } = useConferenceTexts()
  const labelOf = useDeviceLabel()
  // Stays empty until the first listing arrives, and a kind without devices gets no heading in the
  // menu.
  const [devices, setDevices] = useState<Device[]>([])
  // While the camera is off, this one will come on again.
  const [cameraId, setCameraId] = useState<string>()
  const openCameraId = trackOf(stream, 'video')?.getSettings().deviceId
  // Set while rendering, with the comparison to stop it from looping. When the camera goes off,
  // openCameraId is undefined and the last id stays. While a camera is open, its track decides: if
  // A is open and B is picked, the mark returns to A until the track reports B.
  if (openCameraId && openCameraId !== cameraId) setCameraId(openCameraId)
  const groups = KINDS.map(({ kind, track, name }) => {
    const open = trackOf(stream, track)
    // A camera can be picked even while none is open, but a microphone only when the stream has an
    // audio track to replace.
    const isOffered = open !== undefined || track === 'video'
    return {
      ...{ kind, name },
      chosenId: track === 'video' ? cameraId : open?.getSettings().deviceId,
      devices: isOffered ? devices.filter((device) => device.kind === kind) : [],
    }
  })
  // The devices are listed before the menu opens, too: the keyboard needs something to land on.
  useEffect(() => void listDevices().then(setDevices), [])
  // Listing again at each opening picks up devices that were plugged in or removed since the last
  // time.
  return (
    <DropdownMenu onOpenChange={(isOpen) => isOpen && void listDevices().then(setDevices)}>
      <DropdownMenuTrigger asChild>
        <IconButton aria-label={t('conference.controls.deviceSettings')} className={className}>
          <SlidersHorizontal aria-hidden="true" size={20} />
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent side="top" className="max-w-[min(20rem,90vw)]">
        {groups.map(
          ({ kind, name, chosenId, devices: ofKind }) =>
            ofKind.length > 0 && (
              <Fragment key={kind}>
                <p className="qu-micro px-2.5 py-2">{t(`conference.devices.${name}`)}</p>
                {ofKind.map((device) => {
                  const isChosen = device.deviceId === chosenId
                  return (
                    <DropdownMenuItem
                      key={device.deviceId}
                      role="menuitemradio"
                      aria-checked={isChosen}
                      inset={!isChosen}
                      onSelect={() => {
                        // With the camera off there is no track to report the pick, so it is kept
                        // here for the mark. A microphone needs no such memory, as its mark is
                        // read from the open track.
                        if (kind === 'videoinput') setCameraId(device.deviceId)
                        onDeviceChange(kind, device.deviceId)
                      }}
                    >
                      {isChosen && <Check aria-hidden="true" />}
                      <bdi>{labelOf(device)}</bdi>
                    </DropdownMenuItem>
                  )
                })}
              </Fragment>
            ),
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
