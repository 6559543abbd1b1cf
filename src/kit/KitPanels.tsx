import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { AlertDialog } from '#ui/overlays/AlertDialog.tsx'
import { AlertDialogAction } from '#ui/overlays/AlertDialogAction.tsx'
import { AlertDialogCancel } from '#ui/overlays/AlertDialogCancel.tsx'
import { AlertDialogContent } from '#ui/overlays/AlertDialogContent.tsx'
import { AlertDialogDescription } from '#ui/overlays/AlertDialogDescription.tsx'
import { AlertDialogFooter } from '#ui/overlays/AlertDialogFooter.tsx'
import { AlertDialogHeader } from '#ui/overlays/AlertDialogHeader.tsx'
import { AlertDialogTitle } from '#ui/overlays/AlertDialogTitle.tsx'
import { AlertDialogTrigger } from '#ui/overlays/AlertDialogTrigger.tsx'
import { Dialog } from '#ui/overlays/Dialog.tsx'
import { DialogContent } from '#ui/overlays/DialogContent.tsx'
import { DialogDescription } from '#ui/overlays/DialogDescription.tsx'
import { DialogFooter } from '#ui/overlays/DialogFooter.tsx'
import { DialogHeader } from '#ui/overlays/DialogHeader.tsx'
import { DialogTitle } from '#ui/overlays/DialogTitle.tsx'
import { DialogTrigger } from '#ui/overlays/DialogTrigger.tsx'
import { Drawer } from '#ui/overlays/Drawer.tsx'
import { DrawerContent } from '#ui/overlays/DrawerContent.tsx'
import { DrawerTitle } from '#ui/overlays/DrawerTitle.tsx'
import { DrawerTrigger } from '#ui/overlays/DrawerTrigger.tsx'
import { KitSideSheet } from './KitSideSheet.tsx'
import { useOverlayTexts } from './overlay-texts.ts'

const SIDES = ['start', 'end', 'top', 'bottom'] as const
const DIRECTIONS = ['left', 'right', 'top', 'bottom'] as const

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
