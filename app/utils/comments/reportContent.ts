import type { ReportMeta } from '../../../contract/report';
import { platform } from '../../../platform/current';
import { reportApi } from '../../api/reportApi';
import type { ActionSheetHost } from '../../mixins/actionSheetMixin';
import { recordOf } from '../records/fields';

interface ContentReport {
  title?: string;
  /** What the learner chooses from. */
  reasons: readonly string[];
  target: { type: string; id: number };
  sentText: string;
  /** Without it, only the request layer tells of a failure. */
  failedText?: string | ((failure: unknown) => string);
}

/** The reasons that the server offers, or those given when it names none. */
export async function readReportReasons(builtIn: readonly string[]): Promise<readonly string[]> {
  const { data } = await reportApi.meta();
  const reasons = recordOf<ReportMeta>(data).reason_options;
  return Array.isArray(reasons) && reasons.length > 0 ? reasons.map(String) : builtIn;
}

/** Asks what is wrong with something that another learner wrote or said, and tells the staff. Ends when that is done, or was called off. */
export async function reportContent(page: ActionSheetHost, report: ContentReport): Promise<void> {
  const { title, reasons, target, sentText, failedText } = report;
  const reason = await new Promise<string | undefined>((choose) => {
    page.actionSheetDlgOpen({
      title,
      itemList: [...reasons],
      success: ({ tapIndex }) => choose(reasons[tapIndex]),
      fail: () => choose(undefined),
    });
  });
  if (!reason) return;
  try {
    await reportApi.create({ target_type: target.type, target_id: target.id, reason });
    platform.ui.toast({ title: sentText });
  } catch (error) {
    console.error('举报失败', error);
    if (failedText) platform.ui.toast({ title: typeof failedText === 'string' ? failedText : failedText(error) });
  }
}
