import { isRefusal, LOGIN_OVER, UNSENT, type ApiResponse } from '@/utils/request'
import { showToast } from '@/utils/toast'
import type { RecoveryConflict } from './capabilityRecords'

/** Failures that the pet AI pages tell apart; they stand in an error's message. */
export type PetAiErrorCode =
  | 'AI_CHAT_RESPONSE_INVALID'
  | 'CAPABILITY_API_INVALID_RESPONSE'
  | 'CAPABILITY_API_UNAVAILABLE'
  | 'CAPABILITY_MEDIA_UPLOAD_FAILED'
  | 'CONSULTATION_PROTOCOL_UNVERIFIED'
  | 'FIXTURE_MEDIA_DISABLED'
  | 'UPLOAD_IMAGE_FORMAT_UNSUPPORTED'

export const petAiError = (code: PetAiErrorCode, cause?: unknown) => new Error(code, { cause })

/** The server's reason for refusing a step of an analysis, and the task that it holds already. */
export class CapabilityRequestError extends Error {
  constructor(readonly backendMsg: string, readonly recoveryConflict: RecoveryConflict | null) {
    super(backendMsg)
  }
}

/** Whether a step of an analysis never left the phone. */
export const wasUnsent = (failure: unknown) => failure instanceof Error && failure.cause === UNSENT

/** Whether a step of an analysis was surely not done. */
export const wasRefused = (failure: unknown) =>
  failure instanceof CapabilityRequestError
  || wasUnsent(failure)
  || (failure instanceof Error && (isRefusal(failure.cause) || ['FIXTURE_MEDIA_DISABLED', 'CONSULTATION_PROTOCOL_UNVERIFIED'].includes(failure.message)))

/** Whether the member has read why, in the server's words or in those of the step that failed. The next one has nothing to read. */
const isExplained = (failure: unknown) => failure === LOGIN_OVER || failure instanceof Error || (isRefusal(failure) && !!(failure as ApiResponse).msg)

/** The page's own words, for a failure without a reason. */
export function tellFailure(failure: unknown, text: string) {
  if (!isExplained(failure)) showToast(text)
}

/** What a write of the data source has brought, as `createWrite` takes it. A refusal without a reason is told in the page's words. */
export async function answerOf<Reply>(work: Promise<Reply>, failureText: string): Promise<ApiResponse<Reply>> {
  try {
    return { code: 1, msg: '', data: await work }
  } catch (failure) {
    // One without an answer may be done: that the member knows already.
    if (isRefusal(failure)) tellFailure(failure, failureText)
    throw failure
  }
}
