export { CareHistoryEntryRow } from './history/CareHistoryEntryRow.tsx'
