import { businessDay } from '../../server/clock';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

/** Has studied for some days, wears a frame, and has had an answer. These pages need no query. */
function regular({ id, install: { house } }: Learner): string {
  for (const daysAgo of [2, 1, 0]) {
    for (const kind of ['learned', 'words', 'answers'] as const) {
      house.studyEvents.add(id, { kind, amount: 12, day: businessDay(house.clock, -daysAgo) });
    }
  }
  house.frames.redeem(id, 1, 30);
  house.frames.equip(id, { source: 'catalog', id: 1 });
  house.feedback.answer(house.feedback.add(id, 'other', '例句有错字'), '谢谢指正，「雨」的第二个例句已经改好了。', 20);
  house.messageSettings.save(id, 'reminder', { is_enabled: 1, remind_time: '23:59', remind_days: '1,2,3,4,5' });
  house.sessions.begin(id, { type: 'wechat', device: 'iPhone · iOS 18.1', ip: '192.168.1.23' });
  return '';
}

const pages = 'index edit settings remind points achievement-list avatar-frame notify devices login-log'.split(' ');

export default {
  ...Object.fromEntries(pages.map((page) => [`pages/profile/${page}`, regular])),
  // Its message is handed over by the page that opens it.
  'pages/profile/notify-detail': '',
  'pages/profile/bind-phone': 'change=1',
  'pages/profile/change-password': 'has=0',
  'pages/profile/study-group': 'scene=contact',
} satisfies Addresses;
