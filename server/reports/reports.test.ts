/*
 * Sends reports and feedback through the endpoints and reads from the house what was kept. Refused
 * requests are mixed in, so the final lists also show that those left nothing behind.
 */
import { expect, it } from 'vitest';
import { testServer } from '../testing';

it('takes reports of what exists, once a person, and feedback with what it is about', async () => {
  const { house, learner, guest } = await testServer();
  const phone = learner();
  const commentId = house.comments.add({ entryId: 1, userId: phone.id, content: '广告' });
  const report = { target_type: 'dict_comment', target_id: commentId, reason: '广告营销' };
  expect((await guest.get<{ reason_options: string[] }>('/report/meta')).data.reason_options).toContain('其他');
  expect(await phone.post('/report/create', report)).toMatchObject({ code: 1 });
  // The same learner reports the same comment again: this is accepted, and the new reason replaces
  // the old one.
  expect(await phone.post('/report/create', { ...report, reason: '其他' })).toMatchObject({ code: 1 });
  // There is no comment 99, and `user` is not a kind that can be reported.
  expect(await phone.post('/report/create', { ...report, target_id: 99 })).toMatchObject({ msg: '该内容已删除' });
  expect(await phone.post('/report/create', { ...report, target_type: 'user' })).toMatchObject({ code: 0 });
  expect(house.reports.latest()).toMatchObject([{ target_id: commentId, reason: '其他' }]);

  await phone.post('/feedback/question', { content: '答案有误', paper_id: 3, question_no: '12' });
  expect(await phone.post('/feedback/submit', { type: 'other', content: ' ' })).toMatchObject({ code: 0 });
  const consultation = { name: '小林', contact: 'lin-2027', japanese_level: 'N4', plan_time: '1年内' };
  // Differs from the accepted request below only in its shorter contact.
  expect(await phone.post('/feedback/consultation', { ...consultation, contact: 'lin' })).toMatchObject({ code: 0 });
  expect(await phone.post('/feedback/consultation', consultation)).toMatchObject({ code: 1 });
  // Newest first. The details are compared as JSON text, so the order of their fields matters.
  expect(house.feedback.latest()).toMatchObject([
    { type: 'consultation', details: JSON.stringify(consultation) },
    { type: 'question', content: '答案有误', details: '{"paper_id":3,"question_no":"12"}' },
  ]);
});
