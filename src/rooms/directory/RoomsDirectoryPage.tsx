import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useSearchParams } from 'react-router'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { NO_FILTER } from './finding.ts'
import { PublicEventsTab } from './PublicEventsTab.tsx'
import { RoomsTab } from './RoomsTab.tsx'
import '../texts.ts'

const tabClass = 'flex flex-col gap-5 data-[state=inactive]:hidden'

export function RoomsDirectoryPage() {
  const { t, i18n } = useTranslation('rooms')
  const [query, setQuery] = useSearchParams()
  // Kept here, so that the filter outlasts a look at the other tab.
  const [filter, setFilter] = useState(NO_FILTER)
  const tab = query.get('tab') === 'events' ? 'events' : 'rooms'

  function choose(chosen: string): void {
    const next = new URLSearchParams(query)
    if (chosen === 'events') next.set('tab', chosen)
    else next.delete('tab')
    setQuery(next, { replace: true })
  }

  return (
    <main
      className={`mx-auto flex w-full max-w-[40rem] flex-col pb-[calc(var(--qu-safe-bottom)+1.5rem)] [&>header]:-mb-2 ${statusBarRoom('/rooms')}`}
    >
      <ScreenHeader title={t('directory.title')} />
      {/* Not in the header, which would cut it to one line. */}
      <MutedText className="px-gutter pb-3 text-caption">
        {t(tab === 'events' ? 'eventsTab.subtitle' : 'home.subtitle')}
      </MutedText>
      <Tabs value={tab} onValueChange={choose} className="flex-1 gap-3 px-gutter">
        <TabsList aria-label={t('home.tabsAria')} className="h-10 w-full flex-none">
          <TabsTrigger value="rooms">{t('home.tabRooms')}</TabsTrigger>
          <TabsTrigger value="events">{t('home.tabEvents')}</TabsTrigger>
        </TabsList>
        <TabsContent value="rooms" tabIndex={-1} className={tabClass}>
          <RoomsTab filter={filter} onFilter={setFilter} />
        </TabsContent>
        <TabsContent value="events" tabIndex={-1} className={`${tabClass} pt-2`}>
          <PublicEventsTab lang={i18n.language} />
        </TabsContent>
      </Tabs>
    </main>
  )
}
