/*
 * Puts a row of buttons on the page, each opening one kind of panel: a sheet and a drawer for four
 * edges each, then a dialog and an alert dialog. No open state is kept here. KitSideSheet holds
 * its own, and the other panels are opened by the trigger nested inside them, so a trigger has to
 * stay within its own root.
 */
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#ui/overlays/AlertDialog.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#ui/overlays/Dialog.tsx'
import { Drawer, DrawerContent, DrawerTitle, DrawerTrigger } from '#ui/overlays/Drawer.tsx'
import { KitSideSheet } from './KitSideSheet.tsx'
import { useOverlayTexts } from './overlay-texts.ts'

/**
 * Sheets name their sides by reading direction, so start is the left in English and the right in
 * Persian. The const assertion keeps the exact names, which the side prop needs; plain strings
 * would not fit it.
 */
const SIDES = ['start', 'end', 'top', 'bottom'] as const
/**
 * Drawers take physical directions instead, which do not turn round with the language. The two
 * lists can therefore not be merged, though they share top and bottom.
 */
const DIRECTIONS = ['left', 'right', 'top', 'bottom'] as const

/**
 * Each drawer in the loop is a root of its own, so opening one leaves the other three alone. The
 * handlers of its rows return undefined: they make the rows clickable while doing nothing. The
 * group name field has a fixed id, which its label refers to, so a second copy of this component
 * on the same page would give two fields the same id.
 */
export function KitPanels() {
  const text = useOverlayTexts()
  return (
    <div className="flex flex-wrap gap-2.5">
      {SIDES.map((side) => (
        <KitSideSheet key={side} side={side} label={`Sheet ${side}`} />
      ))}
      {DIRECTIONS.map((direction) => (
        <Drawer key={direction} direction={direction}>
          <DrawerTrigger asChild>
            <AppButton>{`Drawer ${direction}`}</AppButton>
          </DrawerTrigger>
          <DrawerContent>
            <DrawerTitle className="px-4 py-3">{text.message}</DrawerTitle>
            <ListRow title={text.reply} caption={text.replyCaption} onClick={() => undefined} />
            <ListRow title={text.forward} onClick={() => undefined} />
          </DrawerContent>
        </Drawer>
      ))}
      <Dialog>
        <DialogTrigger asChild>
          <AppButton>Dialog</AppButton>
        </DialogTrigger>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{text.groupTitle}</DialogTitle>
            <DialogDescription>{text.groupBody}</DialogDescription>
          </DialogHeader>
          <div>
            <FieldLabel htmlFor="kit-group">{text.groupName}</FieldLabel>
            <TextInput id="kit-group" />
          </div>
          <DialogFooter>
            <AppButton>{text.cancel}</AppButton>
            <AppButton variant="brand">{text.save}</AppButton>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <AlertDialog>
        <AlertDialogTrigger asChild>
          <AppButton>AlertDialog</AppButton>
        </AlertDialogTrigger>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>{text.photoTitle}</AlertDialogTitle>
            <AlertDialogDescription>{text.photoBody}</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>{text.cancel}</AlertDialogCancel>
            <AlertDialogAction variant="danger">{text.photoLeave}</AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    </div>
  )
}
