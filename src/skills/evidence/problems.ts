/*
 * Puts into words why a piece of evidence was not accepted, whether it was refused before the
 * upload or failed during it. Both ways meet in the same refusal sentences, and the limits they
 * quote come from the evidence rules.
 */
import type { TFunction } from 'i18next'
import {
  bytesToMegabytes,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import {
  CARE_EVIDENCE_KINDS,
  type EvidenceRefusal,
  maxEvidenceVideoSeconds,
} from '../care-plan/evidence-rules.ts'
import type { EvidenceKind } from '../care-plan/records.ts'
import type { Digits, GrowthText } from '../growth/sentences.ts'

interface Wording {
  t: GrowthText
  digits: Digits
}

/**
 * The panel's hint and the failure text both take the limit from here, so they quote the same
 * number.
 */
export const maxMegabytes = (kind: EvidenceKind) =>
  bytesToMegabytes(CARE_EVIDENCE_KINDS[kind].maxBytes)

/**
 * There is no default case: under strict type checks, a new reason without its own sentence fails
 * to compile, as the function must return a string.
 */
export function refusalText({ t, digits }: Wording, refusal: EvidenceRefusal): string {
  switch (refusal.reason) {
    case 'type':
      return t('evidence.refused.type')
    case 'tooLarge':
      return t('evidence.refused.tooLarge', {
        kind: t(`evidence.kind.${refusal.kind}`),
        maxMb: digits(refusal.maxMb),
      })
    case 'tooLong':
      return t('evidence.refused.tooLong', { maxSeconds: digits(refusal.maxSeconds) })
    case 'tooMany':
      return t('evidence.refused.tooMany', { max: digits(refusal.max) })
  }
}

const isTooLong = ({ reason }: UploadFailure) => reason === 'CARE_EVIDENCE_DURATION_OVER_CEILING'

/** The service will never take this file. */
export const isFileRefused = (failure: UploadFailure) =>
  isTooLong(failure) || failure.cause === 'tooLarge' || failure.cause === 'type'

/** What the service refuses reads the same as what is refused here. */
export function failureText(
  wording: Wording,
  common: TFunction<'common'>,
  failure: UploadFailure,
  kind: EvidenceKind,
): string {
  // Has to come first: a video that is too long is known by its `reason`, while the shared text
  // below is chosen by `cause` and would not mention the length.
  if (isTooLong(failure)) {
    return refusalText(wording, { reason: 'tooLong', maxSeconds: maxEvidenceVideoSeconds })
  }
  // Both sentences are built whatever the cause is, and stand in for the shared wording of these
  // two causes.
  return uploadFailureText(common, failure.cause, {
    tooLarge: refusalText(wording, { reason: 'tooLarge', kind, maxMb: maxMegabytes(kind) }),
    type: refusalText(wording, { reason: 'type' }),
  })
}
