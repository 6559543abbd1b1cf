import { withoutDirectionOverrides } from '../direction-overrides.ts'
import { linesOf } from '../text-lines.ts'
import { type StripOptions, stripActionTokens } from './action-code.ts'
import { hasBotParticipant, isBotUserId, type WithParticipants } from './bot-ids.ts'

/**
 * The service's bots write plain messages. A line of its own asks the client to offer a page of the
 * app, or a child's record to a practitioner; such lines are read here and never shown.
 */
const OPEN_PAGE = 'OPEN-PAGE'
const OPEN_CLIENT = 'OPEN-CLIENT'

/** The pages that a message can offer. */
const OPEN_PAGE_TARGETS = [
  'today',
  'child',
  'connect-therapist',
  'centre-plan',
  'settings',
  'faq',
  'support',
] as const
export type OpenPageTarget = (typeof OPEN_PAGE_TARGETS)[number]

/** A child, by its reference in the journey service. */
const CLIENT_TARGET = 'journey:[A-Za-z0-9_.:-]{1,160}'
export const OPEN_CLIENT_TARGET_PATTERN = new RegExp(`^${CLIENT_TARGET}$`)

const OPEN_PAGE_LINE = /^\s*OPEN-PAGE(?!\S)/
const OPEN_CLIENT_LINE = new RegExp(String.raw`^\s*OPEN-CLIENT (${CLIENT_TARGET})\s*$`)

const MOST_CLIENTS = 3

function stripLines(text: string, marker: string, line: RegExp, { truncated }: StripOptions) {
  const shown = linesOf(text)
    .filter((each) => !line.test(each))
    .join('')
  const cut = truncated ? shown.indexOf(marker, shown.lastIndexOf('\n') + 1) : -1
  return (cut < 0 ? shown : shown.slice(0, cut)).trim()
}

function stripOpenPageMarkers(text: string, options: StripOptions = {}): string {
  return text.includes(OPEN_PAGE) ? stripLines(text, OPEN_PAGE, OPEN_PAGE_LINE, options) : text
}

function stripOpenClientMarkers(text: string, options: StripOptions = {}): string {
  return text.includes(`${OPEN_CLIENT} `)
    ? stripLines(text, OPEN_CLIENT, OPEN_CLIENT_LINE, options)
    : text
}

/** The page that a message offers; two offers in one message are none. */
export function extractOpenPageTarget(text: string): OpenPageTarget | null {
  if (!text.includes(OPEN_PAGE)) return null
  const [line, ...others] = linesOf(text).filter((each) => OPEN_PAGE_LINE.test(each))
  if (line === undefined || others.length > 0) return null
  const [, page, ...rest] = line.trim().split(/\s+/)
  return (rest.length === 0 && OPEN_PAGE_TARGETS.find((target) => target === page)) || null
}

/** The children that a message offers to open. */
export function extractOpenClientTargets(text: string): string[] {
  if (!text.includes(`${OPEN_CLIENT} `)) return []
  const targets = new Set<string>()
  for (const line of linesOf(text)) {
    const target = OPEN_CLIENT_LINE.exec(line)?.[1]
    if (target) targets.add(target)
    if (targets.size === MOST_CLIENTS) break
  }
  return [...targets]
}

function stripMarkers(text: string, options?: StripOptions): string {
  return stripActionTokens(
    stripOpenClientMarkers(stripOpenPageMarkers(text, options), options),
    options,
  )
}

/** A message as it is shown. What people write stays as it is. */
export function cleanBotText(text: string, senderId: string | null | undefined): string {
  return isBotUserId(senderId) ? stripMarkers(text) : text
}

/** The last message as the conversation list shows it. */
export function cleanBotPreview(conversation: WithParticipants, preview: string): string {
  return hasBotParticipant(conversation) ? stripMarkers(preview, { truncated: true }) : preview
}

const NOTIFICATION_LENGTH = 90

/** A message as a notification in the app shows it. */
export function notificationPreview(
  text: string | null | undefined,
  senderId: string | null | undefined,
  fallback: string,
): string {
  const shown = withoutDirectionOverrides(cleanBotText(text ?? '', senderId))
  if (!shown) return fallback
  return shown.length > NOTIFICATION_LENGTH ? `${shown.slice(0, NOTIFICATION_LENGTH)}...` : shown
}
