import { catalogueBook } from '../server/learning/testing';
import answering from './addresses/answering';
import listen from './addresses/listen';
import { test } from './kit/fixtures';
import { Learner } from './kit/install';
import { provideWebKit, WebKitPhone } from './kit/webkit';

const browser = provideWebKit();

/** Notes the address of each sound that really runs after its start: a browser may start one and let it stand. */
const LISTEN_IN = `
  const { play } = HTMLMediaElement.prototype;
  globalThis.heard = [];
  HTMLMediaElement.prototype.play = function () {
    const { src } = this;
    const hear = () => {
      if (this.paused || this.currentTime === 0) return;
      this.removeEventListener('timeupdate', hear);
      heard.push(src);
    };
    this.addEventListener('timeupdate', hear);
    return play.call(this);
  };`;

test('a learner with an iPhone goes back, hears, records and copies, and needs no network to start', async ({
  install,
  walk,
}) => {
  test.skip(!browser, 'No WebKit can be had here');
  // Some fifty steps, and a busy machine takes its time for each.
  test.setTimeout(600_000);
  const phone = await WebKitPhone.start(walk, browser);
  const openAt = async (page: string, query = '') => {
    await phone.open(`${install.address}/?open=/pages/${page}?${query}`);
    await phone.run(LISTEN_IN);
    await phone.waitForPage(`pages/${page}`);
  };

  // In a tunnel, before the app lies on the phone: once out of it, the page opens.
  await phone.open(install.address);
  await phone.run('navigator.serviceWorker.register = () => Promise.reject(new Error())');
  await phone.waitForText('同意并继续');
  await walk.stopServer(install.address);
  await phone.tap('阅读《用户协议》');
  await phone.waitForText('页面打开失败');
  await walk.startServerAgain(install.address);
  await phone.tap('阅读《用户协议》');
  await phone.waitForText('打开在线协议');

  const mobile = '13900000001';
  await phone.open(install.address);
  await phone.tap('同意并继续');
  await phone.tap('手机号快捷登录');
  await phone.type('请输入手机号', mobile);
  await phone.tap('已阅读并同意');
  await phone.tap('获取验证码');
  const [code] = await phone.waitFor<string[]>(`/\\d{6}/.exec(document.querySelector('[role="alert"]')?.innerText)`);
  await phone.type('请输入验证码', code!);
  await phone.tap('登录');
  await phone.waitForPage('pages/index/index');
  const account = await phone.run<{ id: number; token: string }>(`
    const stored = (key) => JSON.parse(localStorage.getItem('varnelo:' + key));
    return { id: stored('userInfo').id, token: stored('token') };`);
  const learner = new Learner(install, { ...account, mobile });

  await phone.tap('刷词');
  await phone.tap('我知道了');
  for (const [name, page] of [
    ['刷题', 'quiz/index'],
    ['跟读', 'listen/index'],
    ['资讯', 'shop/home'],
    ['我的', 'shop/mine'],
    ['收藏', 'shop/favorites'],
  ] as const) {
    await phone.tap(name);
    await phone.waitForPage(`pages/${page}`);
  }
  for (const page of ['mine', 'home']) {
    await phone.pressBack();
    await phone.waitForPage(`pages/shop/${page}`);
  }

  // The last words come long after the last tap.
  install.house.workbooks.join(learner.id, catalogueBook(install.house, 'n5'));
  await openAt('listen/goal');
  await phone.tap('全部词汇');
  await phone.tap('开始随身听');
  for (let words = 1; words <= 5; words += 1) {
    // Where the machine is so slow that it has given a word up, it goes on.
    await phone.waitFor(`(document.querySelector('[aria-label="播放"]')?.click(), new Set(heard).size >= ${words})`);
  }

  await openAt('listen/record-flow', await listen['pages/listen/record-flow'](learner));
  await phone.tap('开始跟读录音');
  await phone.waitForText('录音中');
  await phone.tap('停止跟读录音');
  await phone.tap('播放第1句录音');
  await phone.waitFor(`heard.some((src) => src.startsWith('blob:'))`);
  await phone.tap('播放');
  await phone.waitFor(`heard.filter((src) => src.endsWith('.mp3')).length >= 2`);

  await openAt('learn/share-data');
  await phone.tap('复制');
  await phone.waitForText('分享链接已复制');

  // One of its questions asks for what is underlined twice.
  await openAt('exam/reading-stem', await answering['pages/exam/reading-stem'](learner));
  await phone.waitFor(
    `[...document.querySelectorAll('u')].some((u) => getComputedStyle(u).textDecorationStyle === 'double')`,
  );
  await openAt('exam/reading-image', await answering['pages/exam/reading-image'](learner));
  await phone.tap('进入答题');
  await phone.waitFor(`document.querySelector('img[alt="原卷图像"]')?.naturalWidth`);

  // Meanwhile the app has come onto the phone.
  await phone.waitFor('navigator.serviceWorker.controller !== null');
  await walk.stopServer(install.address);
  await openAt('exam/jlpt');
  await phone.waitForText('重新加载');
});
