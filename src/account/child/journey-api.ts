import { journeyApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { createJourneyClient } from './journey-client.ts'

export const journeyApi = createJourneyClient(journeyApiBaseUrl, apiClient, systemClock)
