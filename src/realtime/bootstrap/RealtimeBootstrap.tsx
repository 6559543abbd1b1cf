import { useAssistantLanguageSync, useRealtimeBootstrap } from './realtime-bootstrap.ts'

/** Real time for as long as the page lives; draws nothing. */
export function RealtimeBootstrap() {
  useAssistantLanguageSync()
  useRealtimeBootstrap()
  return null
}
