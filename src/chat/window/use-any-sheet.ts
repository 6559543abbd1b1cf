import { useCommentsModal } from '#ui/url-modal.ts'
import type { ChatSheetsProps } from './ChatSheets.tsx'

/** All sheets over a chat as one: they come in one file, or not at all. */
export function useAnySheet(props: ChatSheetsProps) {
  const { sheets, forwarding, roomSearchOpen = false, onRoomSearchOpenChange } = props
  const all = [
    useCommentsModal(),
    sheets.groupDetails,
    sheets.gallery,
    { isOpen: sheets.isDirectDetailsOpen, close: () => sheets.setDirectDetailsOpen(false) },
    { isOpen: sheets.memberId !== null, close: () => sheets.setMemberId(null) },
    { isOpen: sheets.infoMessageId !== null, close: () => sheets.setInfoMessageId(null) },
    { isOpen: forwarding.isPicking, close: () => forwarding.setPicking(false) },
    { isOpen: roomSearchOpen, close: () => onRoomSearchOpenChange?.(false) },
  ]
  return all.find(({ isOpen }) => isOpen) ?? { isOpen: false, close: () => {} }
}
