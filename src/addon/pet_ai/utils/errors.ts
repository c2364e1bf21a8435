/** Failures that the pet AI pages tell apart; they stand in an error's message. */
export type PetAiErrorCode =
  | 'AI_CHAT_RESPONSE_INVALID'
  | 'CAPABILITY_MEDIA_UPLOAD_FAILED'
  | 'FIXTURE_MEDIA_DISABLED'
  | 'UPLOAD_IMAGE_FORMAT_UNSUPPORTED'

export const petAiError = (code: PetAiErrorCode, cause?: unknown) => new Error(code, { cause })
