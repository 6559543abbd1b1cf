import { keepForms } from '#core/page/kept-forms.ts'

export interface DraftPlace {
  profileId: string
  branch: string
  nodeKey: string
}

/** The right that sending a draft needs. There is one form for each. */
type DraftRight = 'assign' | 'note'

export interface Draft {
  text: string
  /** Of a task. Until somebody chooses, its form does. */
  toolIds?: string[]
  deadline?: string
}

/** What a practitioner is writing about the steps of their clients. */
export const drafts = keepForms<Draft>({ text: '' }, ({ text }) => text)

/** The subject under which a draft is kept, and also written once it is sent. No id has a blank. */
export const draftSubject = (right: DraftRight, { profileId, branch, nodeKey }: DraftPlace) =>
  [right, profileId, branch, nodeKey].join(' ')

export function placeOfDraft(subject: string) {
  const [right, profileId = '', branch = ''] = subject.split(' ')
  return { right: right as DraftRight, profileId, branch }
}
