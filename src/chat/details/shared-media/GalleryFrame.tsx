import type { ReactNode } from 'react'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '#ui/overlays/Dialog.tsx'
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
} from '#ui/overlays/Sheet.tsx'
import { useIsNarrowScreen } from '#ui/screen/use-is-narrow-screen.ts'

interface GalleryFrameProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  description: string
  children: ReactNode
}

/** A sheet on phones, a wide dialog elsewhere. */
export function GalleryFrame(props: GalleryFrameProps) {
  const { open, onOpenChange, title, description, children } = props
  if (useIsNarrowScreen()) {
    return (
      <Sheet open={open} onOpenChange={onOpenChange}>
        <SheetContent
          side="bottom"
          className="flex h-[calc(var(--qu-viewport-h)*0.9)] flex-col gap-3 overflow-hidden"
        >
          <SheetGrab className="mb-0" />
          <div className="flex-none pe-tap">
            <SheetTitle className="truncate">
              <bdi>{title}</bdi>
            </SheetTitle>
            <SheetDescription>{description}</SheetDescription>
          </div>
          {children}
        </SheetContent>
      </Sheet>
    )
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="h-[calc(var(--qu-viewport-h)*0.8)] gap-3 overflow-hidden small:max-w-[56rem]">
        <div className="flex-none px-tap text-center">
          <DialogTitle className="truncate">
            <bdi>{title}</bdi>
          </DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </div>
        {children}
      </DialogContent>
    </Dialog>
  )
}
