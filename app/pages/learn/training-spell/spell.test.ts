// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';
import { ownBook } from '../../../../server/learning/testing';
import { study as studyWords } from '../../../../server/workbook/testLibrary';
import { newApp } from '../../../testing/openApp';
import { textOn } from '../../../testing/mountPages';
import { isOn, newStudy } from '../../../testing/study';
import { BATCH, enter, marksOf, spell, spokenOn, trainingOn } from '../../../testing/training';

const SPELL = '/pages/learn/training-spell';

describe('a round of spelling', () => {
  test('is judged word by word, saved and can be shared', async () => {
    const study = await newStudy();
    const { app } = study;
    await enter(app, `${SPELL}?count=4`);
    await app.tap('开始拼写 (4词)');

    await app.tap('确认');
    expect(app.phone.toasts).toEqual(['请先输入答案']);
    await app.tap('提示');
    expect(spokenOn(app)).toEqual([study.entryIds[0], study.entryIds[0]]);
    // Puts wide spaces between the kana and plain ones around them; neither may make the answer
    // wrong.
    await app.fill('假名', ` ${[...trainingOn(app).round!.word.kana].join('　')} `);
    await app.tap('确认');
    expect(app.text()).toContain('回答正确！');
    await app.pass({ seconds: 1 });

    await spell(app, 'r');
    // Goes back to the second word, which was right a moment ago. It is now answered wrongly and
    // the third rightly.
    await app.tap('上一词');
    await spell(app, 'wr');
    await app.tap('显示答案');
    // A shown answer has no countdown, so even after a minute the page waits for the button.
    await app.pass({ seconds: 60 });
    expect(app.text()).toContain('看完后点「下一词」继续');
    await app.setForeground(false);
    // The hour away must not count: the 01:04 below includes the minute spent on the shown answer,
    // but nothing of this.
    app.skip({ hours: 1 });
    await app.setForeground(true);
    await app.tap('完成');

    expect(app.text()).toMatch(/拼写练习完成！.*2\s?正确\s?2\s?错误\s?50%\s?正确率\s?01:04\s?用时/);
    // The later answer to the second word replaces the earlier one, and the shown answer counts as
    // unknown. That gives k, u, k, u and an untouched fifth word.
    expect(marksOf(study, 5)).toBe('kuku-');
    await app.tap('分享');
    expect(isOn(app, 'learn/share-data')).toBe(true);
  });

  test('asks a word in kana by sound and meaning, and takes hiragana for katakana, not katakana for hiragana', async () => {
    const { app, server, learner } = await newStudy();
    const { dictionary, wrongWords } = server.house;
    const answers: Record<string, string> = { カメラ: 'かめら', おはよう: 'オハヨウ', 学校: 'がっこう' };
    // Only 学校 is written differently from its reading; the other words are their own kana.
    const kanaOf: Record<string, string> = { 学校: 'がっこう' };
    for (const word of Object.keys(answers)) {
      wrongWords.add(learner.id, dictionary.named(word, kanaOf[word] ?? word)!.id);
    }
    await enter(app, SPELL);
    await app.tap('错词本 3 词');
    await app.tap('开始拼写 (3词)');

    // The answers are looked up by the word, so the test does not depend on the order of the
    // round.
    for (const { jp, cn, id } of trainingOn(app).round!.words) {
      expect(app.text()).toContain(cn);
      expect(app.text()).toContain(jp === 'カメラ' ? '请拼写对应的假名' : '请拼写对应的平假名');
      // For a word in kana the written form is the answer itself, so it is spoken and not shown.
      // 学校 can be shown, and is not spoken beforehand.
      expect([app.text().includes(jp), spokenOn(app).includes(id)]).toEqual(
        jp === '学校' ? [true, false] : [false, true],
      );
      await app.fill('假名', answers[jp]!);
      await app.tap('确认');
      expect(app.text()).toContain(jp === 'おはよう' ? '答案有误 · 正确答案' : '回答正确！');
      await app.pass({ seconds: 1 });
    }
  });

  test('without a book leads to the picker', async () => {
    const app = await newApp();
    await enter(app, SPELL);
    await app.tap('选择词本');
    expect(isOn(app, 'wordbook/select')).toBe(true);
  });

  test('waits while the app is away, and is dropped when the learner leaves it', async () => {
    const { app } = await newStudy();
    await enter(app, SPELL);
    await app.tap('开始拼写');
    await app.tap('跳过');
    await app.setForeground(false);
    // Five seconds would be more than enough to move on, yet the countdown stands still while the
    // app is away. One second after the return it is over.
    await app.pass({ seconds: 5 });
    await app.setForeground(true);
    expect(app.text()).toContain('已跳过 · 正确答案');
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('2 / 10');

    await app.tap('跳过');
    await app.tap('返回');
    // The countdown also stands still while the question about leaving is open, and goes on after
    // 取消.
    await app.pass({ seconds: 5 });
    await app.tap('取消');
    expect(app.text()).toContain('2 / 10');
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('3 / 10');
    await app.tap('返回');
    await app.tap('确定');
    expect(app.text()).toContain('1. 选择练习范围');
    // A round that is left sends none of its answers, not even those of the skipped words.
    expect(app.phone.asked(BATCH)).toEqual([]);
  });

  test('makes room for the keyboard', async () => {
    const { app } = await newStudy();
    await enter(app, SPELL);
    await app.tap('开始拼写');
    // Tells whether the page has shrunk to the space above the keyboard, and whether 跳过本题 is
    // shown. A height of 0 means that the keyboard has closed.
    const withKeyboard = async (height: number) => {
      app.phone.signals.emit('keyboard', height);
      await app.settle();
      return [app.root().querySelector('[style*="height: 544px"]') !== null, app.text().includes('跳过本题')];
    };
    expect(await withKeyboard(300)).toEqual([true, false]);
    expect(await withKeyboard(0)).toEqual([false, true]);
  });
});

describe('the words of a round', () => {
  test('come from each source', async () => {
    const study = await newStudy({ words: 60 });
    const { app, server, learner, entryIds } = study;
    const { favorites, wrongWords, searchHistory } = server.house;
    favorites.toggle(learner.id, entryIds[1]!);
    wrongWords.add(learner.id, entryIds[2]!);
    searchHistory.record(learner.id, entryIds[3]!, 'jp');
    // A search that found nothing has no entry to practise, so the history below still counts 1
    // word.
    searchHistory.recordMissed(learner.id, '没有的词');
    await enter(app, `${SPELL}?count=1`);
    expect(app.controls(/^\S+ \d+ 词$/).map((chip) => chip.getAttribute('aria-label'))).toEqual([
      ...['今日应背 10 词', '待复习 0 词', '词本 60 词'],
      ...['收藏夹 1 词', '错词本 1 词', '历史记录 1 词'],
    ]);

    for (const source of ['错词本', '历史记录', '收藏夹']) {
      await app.tap(`${source} 1 词`);
      // Favourites lead through a page of their own, where the folder is picked; the pauses let
      // the pages change.
      if (source === '收藏夹') {
        await app.pass({ ms: 400 });
        await app.tap('我的收藏');
        await app.pass({ ms: 400 });
      }
      await app.tap('开始拼写');
      await spell(app, 'r');
      await app.tap('继续练习');
    }
    // Each source held a different word, so three known marks in the middle show that each round
    // took its word from the source that was tapped.
    expect(marksOf(study, 5)).toBe('-kkk-');
  });

  test("are today's: those that were learned, and what the goal has left", async () => {
    const { app, learner, bookId, entryIds } = await newStudy();
    const idsOffered = (): number[] => trainingOn(app).list.pendingWords.map(({ id }) => id);
    await studyWords(learner, bookId, entryIds.slice(0, 6));
    await enter(app, SPELL);
    // Six learned words and the four that the goal of ten has left.
    expect(idsOffered()).toEqual(entryIds.slice(0, 10));
    await studyWords(learner, bookId, entryIds.slice(6, 10));
    // The list is read on entering, so the page is opened again. With the goal reached, the ten
    // learned words are still offered.
    await enter(app, SPELL);
    expect(idsOffered()).toEqual(entryIds.slice(0, 10));
  });

  test('come from a picked book, unless another source was tapped before it had loaded', async () => {
    const { app, server, learner, entryIds } = await newStudy();
    const other = ownBook(server.house, learner.id, entryIds.slice(0, 3));
    await learner.post('/study_setting/save', { guide_wordbook_select: 1 });
    await enter(app, SPELL);
    const pick = async (bookId: number) => {
      await app.tap(/^词本 /);
      // Stands in for the picker page, which reports the chosen book to the page that opened it.
      app.stack.opener(app.state()).emit('onTrainingWorkbookSelected', { workbook_id: bookId });
      await app.pressBack();
      await app.pass({ ms: 400 });
    };

    const release = app.network.hold('/workbook/entries');
    await pick(other);
    // Tapped while the words of the book are still held back. Their late arrival must not take the
    // choice away from 错词本, nor fill the chip of the book.
    await app.tap('错词本 0 词');
    release();
    await app.settle();
    expect([...app.controls('当前范围：错词本'), ...app.controls('词本 加载中…')]).toHaveLength(2);

    // No book has this id. The failure must not keep the next pick from working.
    await pick(987_654);
    expect(app.phone.toasts.at(-1)).toBe('词本不可用，请重新选择');
    await pick(other);
    expect(app.controls('当前范围：词本')).toHaveLength(1);
    expect(app.text()).toContain('开始拼写 (3词)');
  });

  test('are trimmed here and in the full list, which hands back only by its own buttons', async () => {
    const { app } = await newStudy({ daily_goal: 20 });
    await enter(app, SPELL);
    await app.tap('减少练习词数');
    await app.tap(/^移除/);
    // The number to practise was lowered from 20 to 15 and stays there, as the 19 words left are
    // still enough for it.
    expect(app.text()).toMatch(/共 19 词.*开始拼写 \(15词\)/);

    const removeTwo = async () => {
      // The label also checks the way back: after the back press the second call finds 14 again
      // only if its two removals were dropped.
      await app.tap('展开查看全部 (14 个)');
      await app.pass({ ms: 400 });
      await app.tap(/^移除/);
      await app.tap(/^移除/);
    };
    await removeTwo();
    await app.pressBack();
    await app.pass({ ms: 400 });
    // Taken before the second removal, which takes the first two words, so this is what should
    // remain.
    const pending = trainingOn(app).list.pendingWords.slice(2);
    await removeTwo();
    await app.tap('按默认顺序');
    await app.tap('按假名顺序');
    const shown = app.controls(/^移除 /).map((button) => textOn(button));
    const byKana = [...pending].sort((one, other) => one.kana.localeCompare(other.kana, 'ja'));
    expect(shown).toEqual(byKana.map(({ jp }) => `移除 ${jp}`));
    await app.tap('返回拼写练习');
    // The kana order was only for viewing: the removals are handed back, the words in their former
    // order.
    expect(trainingOn(app).list.pendingWords).toEqual(pending);
  });

  test('that failed to load are not shown as none', async () => {
    const { app } = await newStudy();
    app.network.fail('/workbook/current');
    await enter(app, SPELL);
    // A failed load has to look different from an empty list, or the learner would take the book
    // for finished.
    expect(app.text()).toMatch(/网络连接失败.*单词列表暂不可用/);
    await app.tap('重新加载');
    expect(app.text()).toContain('开始拼写 (10词)');
  });

  test('are not shown to another login than the one that asked', async () => {
    const { app, server } = await newStudy();
    const release = app.network.hold('/workbook/entries');
    await enter(app, SPELL);
    app.logIn(server.learner());
    // The words arrive after the login has changed. They belong to the earlier account, so the
    // round stays at 0 words.
    release();
    await app.settle();
    expect(app.text()).toMatch(/账号已变化，请返回重新进入.*开始拼写 \(0词\)/);
  });
});
