import type { NotificationCategories } from '#core/notifications/notification-service.ts'
import { type Summary, summaryOf } from '../page/summary.ts'

/** Each persona chooses its notifications for itself. */
export type NotificationHome = 'family' | 'practitioner'

export const notificationHomeFor = (apc: string | null | undefined): NotificationHome =>
  apc === 'practitioner' ? 'practitioner' : 'family'

type LabelKey = `v1.n${'Msgs' | 'Rooms' | 'Plan' | 'CareTasks' | 'CareTaskUpdates' | 'Clinic'}`

export interface CategoryRow {
  key: string
  /** What the service calls it. */
  categoryId: string
  labelKey: LabelKey
  subKey: `${LabelKey}Sub`
  /** Shown there alone, and only where the service knows the category. */
  home?: NotificationHome
  clinicSection?: true
}

const NOTIFICATION_CATEGORY_ROWS: readonly CategoryRow[] = [
  { key: 'msgs', categoryId: 'chat', labelKey: 'v1.nMsgs', subKey: 'v1.nMsgsSub' },
  { key: 'rooms', categoryId: 'rooms', labelKey: 'v1.nRooms', subKey: 'v1.nRoomsSub' },
  { key: 'plan', categoryId: 'general_reminders', labelKey: 'v1.nPlan', subKey: 'v1.nPlanSub' },
  {
    key: 'careTasks',
    categoryId: 'care_tasks',
    labelKey: 'v1.nCareTasks',
    subKey: 'v1.nCareTasksSub',
    home: 'family',
  },
  {
    key: 'careTaskUpdates',
    categoryId: 'care_task_updates',
    labelKey: 'v1.nCareTaskUpdates',
    subKey: 'v1.nCareTaskUpdatesSub',
    home: 'practitioner',
  },
  {
    key: 'clinic',
    categoryId: 'clinic',
    labelKey: 'v1.nClinic',
    subKey: 'v1.nClinicSub',
    home: 'practitioner',
    clinicSection: true,
  },
]

/** Undefined until the service has answered; null where it names none, or there is no service. */
type ReadCategories = NotificationCategories | null | undefined

export function visibleCategoryRows(
  home: NotificationHome,
  categories: ReadCategories,
  offered: { rooms: boolean; clinicSection: boolean },
): CategoryRow[] {
  return NOTIFICATION_CATEGORY_ROWS.filter(
    (row) =>
      (row.key !== 'rooms' || offered.rooms) &&
      (!row.clinicSection || offered.clinicSection) &&
      (!row.home || (row.home === home && typeof categories?.[row.categoryId] === 'boolean')),
  )
}

export function categorySummary(rows: readonly CategoryRow[], categories: ReadCategories): Summary {
  if (categories === undefined) return 'unknown'
  return summaryOf(rows.map(({ categoryId }) => categories?.[categoryId]))
}
