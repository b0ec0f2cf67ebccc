import { platform } from '../../../../platform/current';
import { captureRequestIdentity, isSameRequestIdentity } from '../../login/identity';

/** Fails when somebody else is logged in by the time of the answer: stars and progress in it would be another's. */
export async function asSameLearner<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const identity = captureRequestIdentity(platform.storage);
  const answer = await ask();
  if (!isSameRequestIdentity(identity, platform.storage)) throw new Error('请登录后重新加载');
  return answer;
}
