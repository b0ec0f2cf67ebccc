import type { ApiEnvelope } from '../../../contract/envelope';

type Hook = (record: Readonly<Record<string, unknown>>, answer: ApiEnvelope) => void;

export interface ExamAnalytics {
  onSessionStart?: Hook;
  onSessionQuestions?: Hook;
  onAnswerSubmit?: Hook;
  onSessionSubmit?: Hook;
}

/** What hears of exam sessions. The app puts it here at start-up; without it nobody does. */
export const examAnalyticsHooks: { current: ExamAnalytics | null } = { current: null };

/** Tells of a call that succeeded, before the caller hears of it. Nothing that goes wrong there changes the caller's answer. */
export async function withExamAnalyticsHook(
  call: Promise<ApiEnvelope>,
  hook: keyof ExamAnalytics,
  record: Readonly<Record<string, unknown>>,
): Promise<ApiEnvelope> {
  const answer = await call;
  try {
    examAnalyticsHooks.current?.[hook]?.(record, answer);
  } catch (error) {
    console.error('[examAnalytics] a hook failed', error);
  }
  return answer;
}
