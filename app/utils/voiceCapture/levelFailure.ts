/**
 * Carries one of a fixed set of reason codes out of nested work as an exception, readable as
 * `reason` and as message.
 */
export type LevelFailureReason =
  | 'cancelled'
  | 'timeout'
  | 'source_changed'
  | 'no_audio'
  | 'unsupported_codec'
  | 'unsupported_pcm'
  | 'invalid_pcm'
  | 'format_changed'
  | 'duration_limit'
  | 'size_limit'
  | 'empty_audio'
  | 'duration_mismatch'
  | 'output_exists'
  | 'write_stall'
  | 'output_failed';

/** Why a take stays as it was recorded. */
export class LevelFailure extends Error {
  constructor(readonly reason: LevelFailureReason) {
    super(reason);
  }
}
