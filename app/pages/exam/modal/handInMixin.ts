/*
 * Hands in the session named in the page's address and then replaces the dialog with the result
 * page. Loading the page fixes the session id and the target; handIn relies on both and does its
 * work under the submitting lock. The submissions counter tells a late answer whether the page
 * that asked is still there.
 */
import { defineComponent } from 'vue';
import { platform } from '../../../../platform/current';
import { Latest } from '../../../utils/async/latest';
import { whileLocked } from '../../../utils/async/whileLocked';
import { sanitizeResultUrl } from '../../../utils/exam/routing/examUrls';
import { normalizeSessionId } from '../../../utils/exam/routing/queryParams';
import { handInSession } from '../../../utils/exam/session/sessionRecords';

/** For dialog pages that end the session of their address and make way for its result. */
export const handInMixin = defineComponent({
  data: () => ({ sessionId: '', resultUrl: '', submitting: false, submissions: new Latest() }),
  onLoad({ session_id, nextUrl }) {
    this.sessionId = normalizeSessionId(session_id);
    this.resultUrl = sanitizeResultUrl(nextUrl, this.sessionId);
  },
  onUnload() {
    // Makes isCurrent false for a hand-in still under way, so a closed dialog neither redirects
    // nor shows a toast when the answer arrives.
    this.submissions.drop();
  },
  methods: {
    async handIn(noSessionText: string): Promise<void> {
      await whileLocked(this, 'submitting', async () => {
        if (!this.sessionId) return platform.ui.toast({ title: noSessionText, durationMs: 2200 });
        const isCurrent = this.submissions.begin();
        // Remembers which half was running when something threw, so that a failed redirect after a
        // successful hand-in is not reported as a failed hand-in.
        let step: 'submit' | 'redirect' = 'submit';
        try {
          await handInSession(this.sessionId);
          step = 'redirect';
          if (isCurrent()) await platform.nav.redirect(this.resultUrl);
          return 'leaving';
        } catch (error) {
          if (!isCurrent()) return;
          console.error(`[exam/hand-in] ${step} failed`, error);
          const title = step === 'submit' ? '交卷失败，请检查网络后重试' : '打开成绩页失败，请重试';
          return platform.ui.toast({ title, durationMs: 2200 });
        }
      });
    },
  },
});
