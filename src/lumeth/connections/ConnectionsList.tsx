/*
 * Lists the connections in two groups, incoming before outgoing, each as a card with the buttons
 * that its status allows. The connections and the nearby cards are read separately and joined on
 * the child's id. An answer goes out through useConnection, which then has the families' data read
 * again.
 */
import { Link2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LumethConnection, NearbyCard } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import {
  AnswerButtons,
  ConnectedButtons,
  FamilyActions,
  type FamilyDoors,
  FamilyHead,
  useFamilyName,
} from '../nearby/FamilyParts.tsx'
import { normaliseConnectionStatus, useConnection } from './connection.ts'

/**
 * Keyed by the normalised status. A raw `connected` or `pending` has to pass through
 * normaliseConnectionStatus first.
 */
const TONES = { accepted: 'sage', requested: 'neutral', declined: 'muted' } as const

export function ConnectionsList(doors: FamilyDoors) {
  const { t } = useTranslation('lumeth')
  const failed = t('connections.error')
  // `rows` is undefined as long as there is no data, so the empty state below, which asks for a
  // length of exactly 0, does not show during the first loading.
  const { data: rows, ...loader } = useLoader(lumethKeys.connections, lumethApi.connections, {
    notNewest: failed,
  })
  // A connection names only a child. Without its card it is "a family", which is no failure.
  const read = () => lumethApi.nearby(false)
  // Only the data is taken from this loader. If the cards cannot be read, the rows still appear,
  // each with a null card.
  const { data: nearby } = useLoader(lumethKeys.nearby(false), read, { notNewest: null })

  return (
    <>
      <Loaded {...loader} variant="card" lines={2} loading={t('list.loading')} failed={failed} />
      {rows?.length === 0 && <EmptyState icon={<Link2 />} title={t('connections.empty')} />}
      {(['incoming', 'outgoing'] as const).map((direction) => {
        // A direction without rows gets no section, so its heading does not stand alone.
        const own = rows?.filter((row) => row.direction === direction) ?? []
        return (
          own.length > 0 && (
            <section key={direction} className="flex min-w-0 flex-col gap-3">
              <Eyebrow as="h2" className="mx-2 -mb-1 mt-1">
                {t(`connections.${direction}`)}
              </Eyebrow>
              {own.map((row) => (
                <ConnectionRow
                  key={row.id}
                  {...doors}
                  connection={row}
                  card={nearby?.cards.find(({ personId }) => personId === row.personId) ?? null}
                />
              ))}
            </section>
          )
        )
      })}
    </>
  )
}

interface ConnectionRowProps extends FamilyDoors {
  connection: LumethConnection
  card: NearbyCard | null
}

function ConnectionRow({ connection, card, ...doors }: ConnectionRowProps) {
  const { t, i18n } = useTranslation('lumeth')
  const name = useFamilyName(card)
  // The child's id names the write, while an answer is sent with the connection's own id, as
  // `change` expects for accepting and declining.
  const { busy, change } = useConnection(connection.personId)
  // Null for a word that the table does not know. The badge then shows that word as it came, in
  // the tone of `requested`, and no buttons appear.
  const status = normaliseConnectionStatus(connection.status)
  // An incoming `pending` normalises to `requested` and waits for an answer here. The same status
  // on an outgoing row waits for the other family, so that row shows its status alone.
  const isWaiting = status === 'requested' && connection.direction === 'incoming'

  return (
    <Card
      role="article"
      aria-label={name ?? t('card.someFamily')}
      tone={isWaiting ? 'honey' : 'plain'}
      className="flex flex-col gap-3"
    >
      <FamilyHead card={card} name={name} isWaiting={isWaiting} />
      <p className="flex items-center gap-2 text-small text-text-muted">
        <Badge tone={TONES[status ?? 'requested']}>
          {status ? t(`connections.status.${status}`) : connection.status}
        </Badge>
        {formatDayMonth(connection.at, i18n.language)}
      </p>
      <FamilyActions>
        {isWaiting && (
          <AnswerButtons busy={busy} onAnswer={(verb) => change(verb, connection.id)} />
        )}
        {status === 'accepted' && (
          <ConnectedButtons
            {...doors}
            personId={connection.personId}
            parentUid={card?.parentUid}
            name={name}
          />
        )}
      </FamilyActions>
    </Card>
  )
}
