/*
 * Lays out a whole message: the select mark, the sender's face and name, the bubble with
 * BubbleBody inside, and the actions beside or below it. Whether the sheet is open is kept here,
 * because two things work it: a long press on the bubble opens it, and MessageActionsMenu shows
 * and changes it. In selection mode the outer element catches clicks before anything inside does,
 * and the menu, the answer actions and the long press are all withdrawn.
 */
import { type MouseEvent, useCallback, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { AnswerActions } from '../actions/AnswerActions.tsx'
import { MessageActionsMenu } from '../actions/MessageActionsMenu.tsx'
import { SelectMark } from '../actions/SelectMark.tsx'
import { useLongPress } from '../actions/use-long-press.ts'
import { answerFacts, isAcknowledged, senderIdOf } from '../bubble-facts.ts'
import { bubbleWidthClass, chatBubbleLayout } from '../chat-bubble-layout.ts'
import { useKeepDrawn } from '../keep-drawn.ts'
import type { MessageBubbleProps, OrdinaryMessageProps } from '../message-bubble-props.ts'
import { BubbleBody } from './BubbleBody.tsx'

/** What somebody wrote or sent, in a bubble. */
export function OrdinaryMessage(props: OrdinaryMessageProps) {
  const { message, text, senderName, isOwn, conversationType, participants, currentUserId } = props
  const { selecting = false, copyOnly = false, showAvatar, onOpenSenderProfile } = props
  // Without what only the bubble shows: a new tick must not draw the menu again.
  const { readStatus, highlighted, animateOnMount, findMessage, ...actionable } = props
  const { row, column, corners } = chatBubbleLayout(isOwn)
  // With canCopy the copy button below the bubble replaces the menu. With canRate alone, both the
  // rating and the menu can appear.
  const { canCopy, canRate, isFromAssistant } = answerFacts(props)
  const hasText = text.trim() !== ''
  // An answer without text offers no copying but may still be rated, so the row stays if canRate
  // holds.
  const hasAnswerActions = !selecting && ((canCopy && hasText) || canRate)
  // One's own messages and direct conversations have no face column. Elsewhere the column stays
  // even without a face, which keeps the bubbles of a run in line.
  const hasFaces = !isOwn && conversationType !== 'direct'
  const userId = senderIdOf(message)

  const [sheetOpen, setSheetOpen] = useState(false)
  // Setting state while drawing makes React draw again at once, before the children are drawn with
  // an open sheet. The test of sheetOpen is what ends it: without it every drawing would ask for
  // another.
  if (selecting && sheetOpen) setSheetOpen(false)
  useKeepDrawn(sheetOpen)
  const openSheet = useCallback(() => setSheetOpen(true), [])
  // A message whose id still starts with temp_ opens no sheet by long press. The same value
  // switches off text marking for touch, so that the press does not select words instead.
  const hasLongPress = !copyOnly && !selecting && isAcknowledged(message)
  // Called in any case, as hooks must be; when not enabled it returns an empty object, and the
  // spread below adds no handlers.
  const longPress = useLongPress(openSheet, hasLongPress)
  // Ties the select mark to the bubble's content, so that a screen reader can tell which message
  // it selects.
  const bodyId = useId()

  // Runs in the capture phase, so links and buttons inside the message never see the click. The
  // select mark needs no handler of its own: its clicks, from the keyboard too, pass through here
  // first.
  const select = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    props.onToggleSelect?.(message._id)
  }
  // The name is visible only where a face is shown and showSenderName asks for it. In all other
  // cases it is still there for screen readers, which cannot tell the sender from side or colour.
  return (
    <div
      onClickCapture={selecting ? select : undefined}
      className={`group/message relative flex items-center gap-3 ${animateOnMount ? 'qu-rise' : ''}`}
    >
      {selecting && <SelectMark selected={props.selected ?? false} describedBy={bodyId} />}
      <div className={row}>
        {hasFaces && (
          <div className="w-8 flex-none">
            {showAvatar && (
              <SenderFace
                userId={userId}
                name={senderName}
                avatarUrl={participants.find((person) => person.userId === userId)?.avatarUrl}
                isAssistant={isFromAssistant}
                onOpenProfile={onOpenSenderProfile}
              />
            )}
          </div>
        )}
        <div className={`${column} ${bubbleWidthClass}`}>
          {hasFaces && showAvatar && props.showSenderName ? (
            <SenderName
              userId={userId}
              name={senderName}
              role={props.senderRole}
              onOpenProfile={onOpenSenderProfile}
            />
          ) : (
            <span className="sr-only">{senderName}</span>
          )}
          <div className={`relative max-w-full ${column} ${hasAnswerActions ? 'w-full' : ''}`}>
            {/* biome-ignore lint/a11y/noStaticElementInteractions: the button beside it does the same. */}
            {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above. */}
            <div
              id={bodyId}
              {...longPress}
              onClick={({ target }) => {
                // Looks upwards from what was hit, so a press on an icon inside a button counts as
                // the button. Links, buttons and sliders do their own work and must not count as a
                // tap on the message as well.
                const isOnControl = (target as Element).closest('a, button, [role=slider]')
                if (props.enableMobileActions && !isOnControl) {
                  props.onMobileMessageTap?.(message._id)
                }
              }}
              className={`max-w-full border px-3.5 pb-[0.4375rem] pt-2 [-webkit-touch-callout:none] ${corners} ${
                isOwn
                  ? 'border-transparent bg-own text-on-dark'
                  : 'border-hairline bg-card text-text'
              } ${hasAnswerActions ? 'w-full' : ''} ${hasLongPress ? '[@media(pointer:coarse)]:select-none' : ''} ${ringOf(props)}`}
            >
              <BubbleBody {...props} />
            </div>
            {!selecting && !canCopy && (hasText || !copyOnly) && (
              <MessageActionsMenu
                {...actionable}
                sheetOpen={sheetOpen}
                onSheetOpenChange={setSheetOpen}
              />
            )}
          </div>
          {hasAnswerActions && (
            <AnswerActions
              message={message}
              text={text}
              copy={canCopy && hasText}
              copyShown={props.forceActionsVisible ?? false}
              isOwn={isOwn}
              rating={canRate}
              conversationId={props.conversationId}
              conversationType={conversationType}
              currentUserId={currentUserId}
            />
          )}
        </div>
      </div>
    </div>
  )
}

/**
 * Selection wins over the highlight, and only one ring is drawn. A highlighted message that is not
 * selected keeps its honey ring even in selection mode.
 */
function ringOf({ selecting, selected, highlighted }: MessageBubbleProps): string {
  if (selecting && selected) return 'ring-2 ring-teal-bright'
  return highlighted ? 'ring-2 ring-honey' : ''
}

interface SenderFaceProps {
  userId: string
  name: string
  avatarUrl: string | null | undefined
  isAssistant: boolean
  onOpenProfile?: (userId: string) => void
}

function SenderFace({ userId, name, avatarUrl, isAssistant, onOpenProfile }: SenderFaceProps) {
  const { t } = useTranslation('chat')
  // The assistant is drawn with the brand mark, so no picture is looked up for it; the hook still
  // has to run, and gets null.
  const picture = useAssetUrl(isAssistant ? null : avatarUrl)
  const face = isAssistant ? (
    <BrandRoundMark className="text-[32px]" />
  ) : (
    <PersonAvatar size={32} name={name} src={picture} />
  )
  // Without a handler the face is a plain picture, not a button that does nothing.
  if (!onOpenProfile) return face
  return (
    <button
      type="button"
      aria-label={t('message.viewProfile', { name })}
      onClick={() => onOpenProfile(userId)}
      className="qu-hit block rounded-pill"
    >
      {face}
    </button>
  )
}

/**
 * The roles that get a badge. Each one needs a text under roomRole in the chat translations.
 */
const ROLES = ['host', 'cohost', 'moderator'] as const

interface SenderNameProps {
  userId: string
  name: string
  role: string | null | undefined
  onOpenProfile?: (userId: string) => void
}

/** Stands above the first message of a run. */
function SenderName({ userId, name, role, onOpenProfile }: SenderNameProps) {
  const { t } = useTranslation('chat')
  // Narrows a free string to one of the known roles: 'host' gives a badge, while null or an
  // unlisted role gives undefined and no badge.
  const shownRole = ROLES.find((one) => one === role)
  const content = (
    <>
      <bdi className="truncate">{name}</bdi>
      {shownRole && (
        <Badge tone={shownRole === 'moderator' ? 'info' : 'sage'} className="min-h-5">
          {t(`roomRole.${shownRole}`)}
        </Badge>
      )}
    </>
  )
  const look =
    'mb-0.5 flex max-w-full items-center gap-1.5 px-3.5 text-caption font-semibold leading-tight text-text-secondary'
  // Uses the same classes as the button, so a name looks alike whether or not it can be pressed.
  if (!onOpenProfile) return <p className={look}>{content}</p>
  return (
    // The face beside it does the same for the keyboard: one stop is enough.
    <button type="button" tabIndex={-1} onClick={() => onOpenProfile(userId)} className={look}>
      {content}
    </button>
  )
}
