// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import { PlatformFailure } from '../../../../platform/failure';
import { newApp, openApp, type TestApp } from '../../../testing/openApp';
import { isProfileLink, readContactInfo, readFaqs } from './contactInfo';

describe('the contact page', () => {
  it("answers the operator's questions one at a time, and files feedback once", async () => {
    const app = await openApp('/pages/profile/contact');
    await app.tap('收不到验证码');
    await app.tap('怎样获得积分');
    // Opening the second question closes the first, so just the text of the second answer is left.
    expect([/横幅/.test(app.text()), /得 5 分/.test(app.text())]).toEqual([false, true]);
    await app.tap('客服邮箱');
    await app.tap('官方小红书');
    await app.tap('提交反馈');
    expect(app.phone.clipboard).toBe('support@varnelo.example');
    expect(app.phone.toasts).toEqual(['邮箱已复制', '官方主页地址不可用，请联系客服', '请输入反馈内容']);

    await app.fill('问题反馈', ' 例句有错字 ');
    // Holds the first request open, so that the second tap falls into the time when it is still
    // under way. One entry on the server shows that this tap sent nothing.
    const release = app.network.hold('/feedback/submit');
    await app.tap('提交反馈');
    await app.tap('提交反馈');
    release();
    await app.settle();
    expect(app.server.house.feedback.latest()).toMatchObject([{ type: 'other', content: '例句有错字' }]);
    // The counter is back at 0 because a successful submission empties the field.
    expect(app.text()).toContain('0/500');
  });

  it('shows nothing that is retired, and the questions in their order', () => {
    const site = { contact_email: 'service@varnelo.example', service_time_weekday: '09:00 - 21:00' };
    const before = readContactInfo({ contact_email: ' a@b.example ', service_time_weekend: '休息' });
    expect(before.contact_email).toBe('a@b.example');
    // The values come in the order in which readContactInfo writes its keys. The mail address is
    // replaced by the one to be shown, the weekday hours are the retired ones and give way to the
    // usual, and the weekend, which this answer doesn't name, is kept from before.
    expect(Object.values(readContactInfo(site, before))).toEqual(['support@varnelo.example', '09:00 - 18:00', '休息']);

    // The places become 2, 1, 0 and 1, as text is converted and a missing number counts as 0.
    // Sorted, that gives 问2, then 问1 and 问3, whose tie keeps the order of the input, then 问0.
    const faqs = [2, '1', undefined, 1].map((sort, at) => ({ title: `问${at}`, answer: '答', sort }));
    const unfit = [{ title: 5, answer: '答' }, { title: '问', answer: ' ' }, null];
    expect(readFaqs({ contact_faqs: [...faqs, ...unfit] }).map(({ title }) => title)).toEqual([
      '问2',
      '问1',
      '问3',
      '问0',
    ]);
    // A missing list counts as empty, but one of the wrong type throws, so that it can't pass for
    // a site without questions.
    expect(() => readFaqs({ contact_faqs: {} })).toThrow();
  });

  // The link is put in lower case before it is matched, so the first case passes. On the site
  // itself the path must be a profile. The host is compared as a whole, so a longer name that
  // begins with a known one fails, and an @ fits neither the host nor the path.
  it.each([
    ['HTTPS://Site.example/user/profile/a_1-B/?from=app', true],
    ['https://short.example/m/Ab1#top', true],
    ['https://site.example/explore/1', false],
    ['http://short.example/m/Ab1', false],
    ['https://short.example.evil.test/m', false],
    ['https://short.example@evil.test/m', false],
  ])('opens %s: %s', (link, isOpened) => {
    // The first host is the site, and those after it are the hosts of short links.
    expect(isProfileLink(link, ['site.example', 'short.example'])).toBe(isOpened);
  });
});

describe('the consultation form', () => {
  const PAGE = '/pages/profile/study-abroad-consultation';

  // The name has outer spaces and a tab on purpose: it is expected to arrive as 李 同学, with one
  // plain space.
  async function fillIn(app: TestApp): Promise<void> {
    await app.fill('称呼', ' 李\t同学 ');
    await app.fill('电话或微信', 'li_1');
    // The pickers take these answers in turn, so their order must be that of the two taps below.
    app.phone.pickerAnswers.push(['3'], ['1']);
    await app.tap('选择目前日语水平');
    await app.tap('选择计划赴日时间');
  }

  it('names what is missing, keeps the entries through a failure, and reaches the operator', async () => {
    const app = await newApp();
    // Fails the first load of the site's data, which brings up the button that loads it again.
    app.network.fail('/common/siteInfo');
    await app.open(PAGE);
    await app.tap('重新加载咨询电话');
    // Nobody has named one.
    expect(app.text()).not.toContain('咨询电话');
    // Three characters, one short of the least that is allowed.
    await app.fill('电话或微信', 'abc');
    await app.tap('提交留学咨询');
    expect(app.text()).toMatch(/请填写称呼.*请填写4-80个字.*请选择目前日语水平.*请选择计划赴日时间/);
    await fillIn(app);
    app.network.fail('/feedback/consultation');
    // This attempt fails and the next one is sent without filling anything in, so the entries must
    // have outlived the failure.
    await app.tap('提交留学咨询');
    expect(app.text()).toContain('提交失败，请检查网络后重试');
    await app.tap('提交留学咨询');
    const [filed] = app.server.house.feedback.latest();
    // The details are stored as a JSON string, so they are parsed before they are compared.
    expect(JSON.parse(filed!.details)).toEqual({
      name: '李 同学',
      contact: 'li_1',
      japanese_level: 'N3',
      plan_time: '半年内',
    });
    await app.tap('继续提交');
    // The next form starts empty, and without the messages of the last one.
    expect(app.text()).not.toMatch(/N3|请填写/);
  });

  it('dials the number where there is one, and sends a guest to the login', async () => {
    const app = await newApp();
    app.phone.answer('/common/siteInfo', { contact_phone: ' 010-12345 ' });
    // Rejects so that one tap shows both the number that was dialled, without its outer spaces,
    // and the toast for a failure.
    const dial = vi.fn(() => Promise.reject(new PlatformFailure('makePhoneCall:fail')));
    app.phone.platform.device.dial = dial;
    await app.open(PAGE);
    await app.tap('拨打咨询电话 010-12345');
    expect([dial.mock.calls, app.phone.toasts]).toEqual([[['010-12345']], ['拨号失败，请稍后重试']]);
    await fillIn(app);
    // The login goes after the form is filled, so it is the submission that has to notice. Nothing
    // may be sent without it.
    app.storage.remove('token');
    await app.tap('提交留学咨询');
    expect([app.address(), app.phone.asked('/feedback/consultation')]).toEqual(['/pages/login/index', []]);
  });
});

describe('the codes of the study groups', () => {
  // Puts the phone's abilities in place before the page opens, so that the page finds them from
  // its first moment. An empty system leaves out the native part, which makes it a browser.
  async function onPhone(address: string, system: object = { native: { os: 'iOS' } }) {
    const app = await newApp();
    const openOutside = vi.fn(async (_url: string) => {});
    const saveToAlbum = vi.fn(async (_path: string) => {});
    Object.assign(app.phone.platform, system);
    Object.assign(app.phone.platform.device, { openOutside });
    Object.assign(app.phone.platform.files, { saveToAlbum });
    await app.open(address);
    const picture = () => app.root().querySelector('img[src*="/static/contact/"]');
    // Sends the picture's event by hand, so that a test decides when the code has arrived or
    // failed.
    const show = async (event: 'load' | 'error') => {
      picture()!.dispatchEvent(new Event(event));
      await app.settle();
    };
    return { app, openOutside, saveToAlbum, picture, show };
  }

  // The second scene has an encoded space in front and must still be recognised. It is also the
  // one whose page waits for a tap.
  it.each([
    ['materials', 'group-contact', 1],
    ['%20contact', 'official-wechat', 0],
    ['abroad', 'official-wechat', 1],
  ])('the scene "%s" shows %s and opens WeChat by itself %i times', async (scene, file, times) => {
    const { app, openOutside, picture, show } = await onPhone(`/pages/profile/study-group?scene=${scene}`);
    expect(picture()?.getAttribute('src')).toContain(file);
    await show('load');
    await app.pass({ ms: 2500 });
    // With 0 times this is an empty list, which means that there was no call.
    expect(openOutside.mock.calls).toEqual(Array(times).fill(['weixin://']));
    expect(app.text().includes('已尝试打开微信')).toBe(times > 0);
  });

  it('leave WeChat to a tap in a browser, whose error might take the place of the app', async () => {
    const { app, openOutside, show } = await onPhone('/pages/profile/study-group?scene=materials', {});
    await show('load');
    // Twice the time after which a phone has opened WeChat by itself.
    await app.pass({ seconds: 5 });
    expect(openOutside).not.toHaveBeenCalled();
    await app.tap('打开微信');
    expect(openOutside).toHaveBeenCalledOnce();
  });

  it('say when picture or WeChat fail, and open nothing once the page is left', async () => {
    const { app, openOutside, show } = await onPhone('/pages/profile/study-group?scene=jlpt');
    await show('error');
    expect(app.text()).toContain('二维码加载失败，请点击重新加载');
    await app.tap('重新加载');
    await app.tap('保存客服二维码到相册');
    expect(app.text()).toContain('二维码已保存，可打开微信从相册识别');
    // Starts the wait for WeChat, and the page is left before it is over. The 3 seconds that
    // follow are more than the 2.5 that suffice on a page that stays open.
    await show('load');
    await app.pressBack();
    await app.pass({ seconds: 3 });
    expect(openOutside).not.toHaveBeenCalled();

    await app.open('/pages/profile/study-group?scene=contact');
    openOutside.mockRejectedValue(new PlatformFailure('openURL:fail'));
    await app.tap('打开微信');
    expect(app.phone.toasts.at(-1)).toBe('未能打开微信，请确认已安装');
  });

  it('are chosen by purpose and saved, with the reason when that fails', async () => {
    const { app, saveToAlbum } = await onPhone('/pages/profile/study-purpose');
    await app.tap('日语留学');
    // The two rejections serve one tap each and the third tap succeeds. A denied authorisation
    // asks for the album permission; the second message mentions permission too but reports a
    // cancel, and gets the general text.
    saveToAlbum.mockRejectedValueOnce(new PlatformFailure('save:fail auth deny'));
    saveToAlbum.mockRejectedValueOnce(new PlatformFailure('save:fail cancel permission purpose'));
    for (let time = 0; time < 3; time++) await app.tap('保存官方微信二维码');
    expect(saveToAlbum).toHaveBeenLastCalledWith(expect.stringContaining('group-study-abroad'));
    // Without the native part the page can't save by itself and tells the user to press and hold
    // the code.
    delete app.phone.platform.native;
    await app.tap('保存官方微信二维码');
    expect(app.phone.toasts).toEqual([
      '保存失败，请允许相册权限后重试',
      '保存到相册失败，请重试',
      '二维码已保存',
      '请长按二维码保存',
    ]);
  });
});
