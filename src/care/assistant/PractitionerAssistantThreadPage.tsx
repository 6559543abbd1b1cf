/*
 * Opens one assistant thread, named by the route, behind the consent gate. The key is first
 * resolved to a subject, which gives the header its name; only then is the conversation for that
 * subject requested and handed to the chat pane. Each of the two steps has its own loading and
 * failure view. The known clients travel beside the conversation through a context, for the chat
 * to name them.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useParams } from 'react-router'
import { ChatPane } from '#chat/screens.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { PRACTITIONER_CHAT } from '#core/navigation/tabs.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { fieldsOf } from '#lib/readers.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { useIsNarrowScreen } from '#ui/screen/use-is-narrow-screen.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { AssistantConsentGate } from './AssistantConsentGate.tsx'
import { AssistantFrame, ThreadRowsSkeleton } from './AssistantFrame.tsx'
import { PractitionerClientsContext } from './clients-context.ts'
import { threadRead } from './reads.ts'
import { GENERAL_THREAD_KEY, practitionerAssistantKeys } from './records.ts'
import { practitionerAssistantConversation } from './threads.ts'
import { useThreadSubject } from './use-thread-subject.ts'

export function PractitionerAssistantThreadPage() {
  // A route without a key means the general thread.
  const { key = GENERAL_THREAD_KEY } = useParams()
  return (
    <AssistantConsentGate>
      <ThreadPage key={key} threadKey={key} />
    </AssistantConsentGate>
  )
}

/**
 * Mounted with the thread key as its React key, so moving to another thread starts with fresh
 * state instead of carrying over the last one's.
 */
function ThreadPage({ threadKey }: { threadKey: string }) {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.assistant.thread' })
  const { t: common } = useTranslation()
  const { t: skills } = useTranslation('skills')
  const navigate = useNavigate()
  const { fromList } = fieldsOf(useLocation().state)
  const { status, subject, clients, retry } = useThreadSubject(threadKey)

  // Marks the thread list as stale first, so that previews and unread counts are read again.
  // Coming from the list it steps back in history; after a direct link it replaces the entry, so
  // that going back from the list does not reopen the thread.
  function back(): void {
    void queryClient.invalidateQueries({ queryKey: practitionerAssistantKeys.threads })
    if (fromList) void navigate(-1)
    else void navigate(PRACTITIONER_CHAT, { replace: true })
  }
  // Used when the subject has no name, is empty or is not there yet. An ended one is a former
  // client, an unknown key gets the tab's title, and the rest, loading and failed included, the
  // brand name.
  const nameless = subject?.ended
    ? skills('practitioner.assistant.list.formerClient')
    : common(status === 'unknown' ? 'nav.tabs.chat' : 'brand.name')
  useScreenHeader({
    title: <bdi aria-busy={status === 'loading'}>{subject?.name || nameless}</bdi>,
    subtitle: subject?.ended ? t('endedSubtitle') : undefined,
    onBack: back,
    backLabel: t('back'),
  })

  // A subject wins over the status, so a conversation on screen stays there while the subject is
  // read again.
  if (subject) return <Thread clientRef={subject.clientRef} clients={clients} />
  return (
    <AssistantFrame>
      {status === 'loading' && <ThreadRowsSkeleton rows={2} />}
      {status === 'failed' && <ReadFailed message={skills('growth.error')} onRetry={retry} />}
      {status === 'unknown' && (
        <>
          <Notice role="status">{t('unknown')}</Notice>
          <AppButton className="self-start" onClick={back}>
            {t('toList')}
          </AppButton>
        </>
      )}
    </AssistantFrame>
  )
}

interface ThreadProps {
  /**
   * Null asks for the general thread.
   */
  clientRef: string | null
  clients: readonly SkillsProfile[] | undefined
}

function Thread({ clientRef, clients }: ThreadProps) {
  const { t } = useTranslation('skills')
  const userId = useAuthStore((state) => state.userId)
  const isNarrow = useIsNarrowScreen()
  const thread = useQuery(threadRead(clientRef))
  const conversationRef = thread.data?.conversationRef
  // Stays falsy until both the reference and the signed-in user are known. The memo keeps the same
  // object between renders, so the chat pane does not see a new conversation each time.
  const conversation = useMemo(
    () => conversationRef && userId && practitionerAssistantConversation(conversationRef, userId),
    [conversationRef, userId],
  )
  // Clients that are not loaded yet give an empty list, not null, because null in this context
  // means being outside an assistant thread.
  const known = useMemo(
    () =>
      (clients ?? []).map(({ id, displayName, subjectRef }) => ({
        profileId: id,
        displayName,
        childRef: subjectRef,
      })),
    [clients],
  )

  // Tested before the error, so a failure cannot take away a conversation that is already open.
  if (conversation) {
    return (
      <main className="mx-auto size-full max-w-[47.5rem]">
        <PractitionerClientsContext value={known}>
          <ChatPane
            conversationId={conversation.conversationId}
            chatType="direct"
            participants={conversation.participants.map((person) => person.userId)}
            conversation={conversation}
            embedded
            autoFocusInput={!isNarrow}
          />
        </PractitionerClientsContext>
      </main>
    )
  }
  // Without a user id the skeleton stays, even when the thread itself has been read.
  return (
    <AssistantFrame>
      {thread.isError ? (
        <>
          <Notice tone="warning" role="alert">
            {t('practitioner.assistant.threadFailed')}
          </Notice>
          <AppButton className="self-start" onClick={() => void thread.refetch()}>
            {t('growth.retry')}
          </AppButton>
        </>
      ) : (
        <ThreadRowsSkeleton rows={2} />
      )}
    </AssistantFrame>
  )
}
