/*
 * Shows the goal tip on a visit and saves its dismissal, with each visit outdating the answers of
 * the one before. Loading asks the server whether the account has closed the tip; closing goes
 * through a confirmation and then a save. The latest save is kept with its login token, so a new
 * visit under the same login waits for it before asking.
 */
import { LEARNING_HOME_TIP, type TipState } from '../../../../contract/statistics';
import { platform } from '../../../../platform/current';
import { learningApi } from '../../../api/learningApi';
import type { Endpoint } from '../../../api/request/endpoints';
import { Latest } from '../../../utils/async/latest';
import { readToken } from '../../../utils/login/storedLogin';
import { recordOf } from '../../../utils/records/fields';

/** What the server says of the tip; `undefined` when it says nothing. */
async function askDismissed(endpoint: Endpoint): Promise<unknown> {
  // A failed request becomes `null` and so ends as `undefined`, which neither shows the tip nor
  // counts as saved.
  const answer = await endpoint({ tip: LEARNING_HOME_TIP }, { silent: true }).catch(() => null);
  const { tip, dismissed } = recordOf<TipState>(answer?.data);
  return tip === LEARNING_HOME_TIP ? dismissed : undefined;
}

/** The tip about the goal setting: there at every visit, until the account has closed it for good. */
export class HomeTip {
  tipVisible = false;
  tipConfirmOpen = false;
  tipSaving = false;
  private readonly visits = new Latest();
  private isThisVisit = (): boolean => false;
  private dismissal: { token: string; answer: Promise<unknown> } | null = null;

  async loadTipPreference(): Promise<void> {
    this.leaveTipVisit();
    // An outdated save returns without clearing this flag, so the new visit has to.
    this.tipSaving = false;
    const isThisVisit = (this.isThisVisit = this.visits.begin());
    const token = readToken(platform.storage);
    if (!token) return;
    // A tip that is just being dismissed must not flash back.
    if (this.dismissal?.token === token) await this.dismissal.answer;
    if (!isThisVisit()) return;
    const dismissed = await askDismissed(learningApi.getTip);
    // Only a plain 0 shows the tip; no answer keeps it hidden.
    if (isThisVisit()) this.tipVisible = dismissed === 0;
  }

  leaveTipVisit(): void {
    this.visits.drop();
    this.tipVisible = false;
    this.tipConfirmOpen = false;
  }

  openTipClose(): void {
    if (!this.tipSaving && this.isThisVisit()) this.tipConfirmOpen = true;
  }

  async dismissTipPermanently(): Promise<void> {
    // Held from the start, because a new visit replaces the field and its check would then pass
    // for this old save.
    const { isThisVisit } = this;
    if (!this.tipConfirmOpen) return;
    this.tipConfirmOpen = false;
    if (!isThisVisit()) return;
    this.tipSaving = true;
    const answer = askDismissed(learningApi.dismissTip);
    this.dismissal = { token: readToken(platform.storage), answer };
    const dismissed = await answer;
    if (!isThisVisit()) return;
    this.tipSaving = false;
    if (dismissed === 1) this.tipVisible = false;
    else platform.ui.toast({ title: '未能保存，请重试' });
  }
}
