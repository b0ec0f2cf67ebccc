import { platform } from '../../../../platform/current';
import { type Mark, toggleMark } from '../../async/toggleMark';

/** The star of a scene, a dialogue, a video or an article. */
export function toggleStar<Row extends object>(star: Mark<Row>): void {
  const textMs = 1000;
  const onFailure = () => platform.ui.toast({ title: '操作失败', durationMs: textMs });
  void toggleMark({ texts: ['已收藏', '已取消收藏'], textMs, onFailure, ...star });
}
