import { messageReads } from '#realtime/messages/page-messages.ts'
import { KeptWords } from '../composer/KeptWords.tsx'
import { FamilyBotConsentBar } from './FamilyBotConsentBar.tsx'
import { useFamilyBotConsent } from './use-family-bot-consent.ts'

/** When to look for the first words: the assistant begins by itself, a moment after it was accepted. */
const FIRST_WORDS_AFTER_MS = [1200, 4000]

function awaitFirstWords(conversationId: string): void {
  for (const delay of FIRST_WORDS_AFTER_MS) {
    setTimeout(() => messageReads.readAgain(conversationId).catch(() => undefined), delay)
  }
}

/** Asks a family to accept the assistant, before they write to it. */
export function FamilyConsent({ conversationId }: { conversationId: string }) {
  const consent = useFamilyBotConsent(true)
  const { accept } = consent
  return (
    <FamilyBotConsentBar
      onAccept={() => {
        // By then this bar is gone.
        accept.mutateAsync().then(
          () => awaitFirstWords(conversationId),
          () => undefined,
        )
      }}
      accepting={accept.isPending}
      acceptFailureRef={consent.acceptFailureRef}
      pending={consent.consentLoading}
      unavailable={consent.consentError}
      onRetry={consent.retryConsent}
    >
      <KeptWords conversationId={conversationId} />
    </FamilyBotConsentBar>
  )
}
