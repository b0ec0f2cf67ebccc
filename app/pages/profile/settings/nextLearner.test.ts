// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { catalogueBook } from '../../../../server/learning/testing';
import { newExamApp } from '../../../testing/exams';
import { newApp, type TestApp } from '../../../testing/openApp';

const PAPERS = '/pages/exam/paper-list?source=jlpt&level=N3&exam_type_id=3&kind=mock';
const WALKMAN = '/pages/listen/walkman';

/**
 * Logs out through the page as a learner would, then logs a new one in on the same phone, so that
 * whatever the logout leaves behind is still there.
 */
async function handPhoneOver(app: TestApp): Promise<void> {
  await app.open('/pages/profile/settings');
  await app.tap('退出登录');
  await app.tap('确定');
  app.logIn(app.server.learner());
}

describe('the next learner on a phone', () => {
  it('is not shown the papers that the last one finished', async () => {
    const { app, finish } = await newExamApp();
    await finish('A');
    await app.open(PAPERS);
    // Makes sure that the paper was shown as finished before, or the check after the handover
    // would prove nothing.
    expect(app.text()).toMatch(/第931卷.*已完成/);
    await handPhoneOver(app);
    // Without a network the page can only show what the phone has kept. A failed load therefore
    // proves that nothing was kept for the next learner.
    app.network.offline = true;
    await app.open(PAPERS);
    expect(app.text()).toContain('加载失败，请稍后重试');
  });

  it('does not inherit the book of the last one', async () => {
    const app = await newApp();
    await app.learner.post('/workbook/join', { workbook_id: catalogueBook(app.server.house, 'n5') });
    await app.open(WALKMAN);
    expect(app.text()).not.toContain('请先选择词本');
    await handPhoneOver(app);
    await app.open(WALKMAN);
    expect(app.text()).toContain('请先选择词本');
  });

  it('does not keep the word whose star the last one tapped before leaving', async () => {
    const app = await newApp();
    await app.open(`/pages/word/detail?id=${app.server.house.dictionary.named('犬', 'いぬ')!.id}`);
    // The tap on the star waits for the folders, and their answer is held until the next learner
    // is logged in. A toggle sent then would star the word in the wrong account.
    const release = app.network.hold('/favorite/wordFolders');
    await app.tap(/收藏$/);
    await handPhoneOver(app);
    release();
    await app.settle();
    expect(app.phone.asked('/favorite/toggle')).toEqual([]);
  });
});
