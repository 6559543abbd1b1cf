import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import type { Author } from '#account/child/records.ts'
import { lookUp } from '#lib/look-up.ts'
import { formatDayMonth } from '#ui/time/format.ts'
import './texts.ts'

type Names = Record<string, string>

const nameIn = (table: Record<string, Names>, sectionKey: string, key: string) =>
  lookUp(lookUp(table, sectionKey) ?? ({} as Names), key)

/** Our words for the service's keys. It may know keys that we have no words for yet. */
export function useProfileNames() {
  const { t, i18n } = useTranslation('journey')
  const { language } = i18n
  return useMemo(() => {
    const titles: Names = t('profile.section', { returnObjects: true })
    const groups: Record<string, Names> = t('profile.group', { returnObjects: true })
    const choices: Record<string, Names> = t('profile.choice', { returnObjects: true })
    return {
      sectionTitle: ({ key, name }: { key: string; name: string }) => lookUp(titles, key) ?? name,
      groupLabel: (sectionKey: string, key: string) => nameIn(groups, sectionKey, key) ?? key,
      choiceLabel: (sectionKey: string, key: string, fallback = key) =>
        nameIn(choices, sectionKey, key) ?? fallback,
      /** An answer such as "Yes" says nothing by itself. Its key begins with that of its group. */
      questionOf: (sectionKey: string, choiceKey: string) =>
        Object.entries(lookUp(groups, sectionKey) ?? {}).find(
          ([group]) => sectionKey === 'daily_life' && choiceKey.startsWith(`${group}_`),
        )?.[1],
      originLine(source: string, author: Author | null, since: string) {
        const date = formatDayMonth(since, language)
        return source === 'center' && author
          ? t('profile.fromCentre', { name: author.name, date })
          : t('profile.fromFamily', { date })
      },
    }
  }, [t, language])
}
