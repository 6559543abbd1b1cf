import type { UseQueryResult } from '@tanstack/react-query'
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useSearchParams } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { addTexts } from '#core/language/language.ts'
import { PRACTITIONER_HOME } from '#core/navigation/tabs.ts'
import en from '#i18n/settings/support.en.ts'
import fa from '#i18n/settings/support.fa.ts'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { useNotNewest } from '#ui/status/NotNewest.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { NewTicketForm } from './NewTicketForm.tsx'
import { TicketList } from './TicketList.tsx'
import { NewTicketButton } from './TicketParts.tsx'
import { TicketThread } from './TicketThread.tsx'
import { NEW_TICKET } from './ticket-drafts.ts'
import { useTicket, useTicketList } from './use-tickets.ts'

addTexts('settings', { en, fa })

type View = 'list' | 'form' | { ticketId: string }

const viewOf = (linked: string): View => (linked === NEW_TICKET ? 'form' : { ticketId: linked })

/** Null where the layout has its own way back. */
function supportBackTarget(path: string): string | null {
  if (featureFlags.assistantShell() || path.startsWith(PRACTITIONER_HOME)) return null
  return '/settings'
}

/** A person's tickets, the form for a new one, or one thread. */
export function SupportPage() {
  const [params, setParams] = useSearchParams()
  const linked = params.get('ticket')
  const [view, setView] = useState<View>(linked ? viewOf(linked) : 'list')

  // A link may also come while the page is open, from a notification.
  useEffect(() => {
    if (!linked) return
    setView(viewOf(linked))
    const others = new URLSearchParams(params)
    others.delete('ticket')
    setParams(others, { replace: true })
  }, [linked, params, setParams])

  const showList = () => setView('list')
  const showForm = () => setView('form')
  const showTicket = (ticketId: string) => setView({ ticketId })
  // The views share one address: a step back through the history would leave them all.
  useOverlayCloser(view !== 'list', showList)

  if (view === 'list') return <ListView onOpen={showTicket} onNew={showForm} />
  return (
    <SupportFrame key={view === 'form' ? view : view.ticketId} onBack={showList}>
      {view === 'form' ? (
        <NewTicketForm onCreated={showTicket} />
      ) : (
        <TicketView ticketId={view.ticketId} onNew={showForm} />
      )}
    </SupportFrame>
  )
}

interface SupportFrameProps {
  onBack?: () => void
  action?: ReactNode
  children: ReactNode
}

/** The views share one address, so the layout would leave each where the last was scrolled to. */
function showFromTop(view: HTMLElement | null): void {
  view?.scrollIntoView()
}

function SupportFrame({ onBack, action, children }: SupportFrameProps) {
  const { t } = useTranslation('settings')
  const { pathname } = useLocation()
  return (
    <main ref={showFromTop} className={`mx-auto w-full max-w-[40rem] ${statusBarRoom(pathname)}`}>
      <ScreenHeader
        title={t('support.title')}
        onBack={onBack}
        backLabel={t('support.back')}
        trailing={action}
      />
      <div className="px-gutter pb-10 pt-2">{children}</div>
    </main>
  )
}

function ListView({ onOpen, onNew }: { onOpen: (ticketId: string) => void; onNew: () => void }) {
  const navigate = useNavigate()
  const backTarget = supportBackTarget(useLocation().pathname)
  const read = useTicketList()
  // "No tickets yet" is said only while it is known to be so.
  const tickets = read.isError && read.data?.length === 0 ? undefined : read.data
  useNotNewest(read.isError && tickets !== undefined)
  return (
    <SupportFrame
      onBack={backTarget ? () => void navigate(backTarget) : undefined}
      action={
        tickets?.length !== 0 && (
          <NewTicketButton variant="brand" size="sm" className="me-2" onClick={onNew} />
        )
      }
    >
      {tickets ? (
        <TicketList tickets={tickets} onOpen={onOpen} onNew={onNew} />
      ) : (
        <NotLoaded read={read} lines={3} />
      )}
    </SupportFrame>
  )
}

function TicketView({ ticketId, onNew }: { ticketId: string; onNew: () => void }) {
  const read = useTicket(ticketId)
  if (!read.data) return <NotLoaded read={read} lines={2} />
  return <TicketThread ticket={read.data} onNew={onNew} />
}

function NotLoaded({ read, lines }: { read: UseQueryResult; lines: number }) {
  const { t } = useTranslation('settings')
  if (read.isError || read.isPaused) return <LoadFailedPanel onRetry={() => void read.refetch()} />
  return <Skeleton variant="card" lines={lines} aria-label={t('support.loading')} />
}
