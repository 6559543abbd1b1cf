import { type Fields, isRecord } from '#lib/readers.ts'

export function objectFromJson(json: string): Fields | null {
  try {
    const value: unknown = JSON.parse(json)
    return isRecord(value) ? value : null
  } catch {
    return null
  }
}
