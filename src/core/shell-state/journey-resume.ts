import { deviceStorage } from '../page/storage.ts'

/** The child that a new account has just named; the journey page goes on from there. */
const STORAGE_KEY = 'quorel.firstRun.journeyResume'

export function setJourneyResume(personId: string): void {
  deviceStorage.write(STORAGE_KEY, personId)
}

export function isJourneyResume(personId: string): boolean {
  return deviceStorage.read(STORAGE_KEY) === personId
}

export function clearJourneyResume(): void {
  deviceStorage.remove(STORAGE_KEY)
}
